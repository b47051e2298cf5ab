/*
 * Turns a sentence about spending into structured conditions by matching keywords, without saving
 * anything. `contractIn` picks the conditions, `describe` adds the labels, and `interpret` adds a
 * confidence figure and the clues behind it for the route. `readContract` goes the other way: it
 * checks conditions that arrive already structured. Both paths yield the same `SelectionContract`.
 */
import type { Hono } from 'hono';
import type { Budget, InterpretedIntent, SavedIntent, SelectionContract } from '#quelm/lib/intent.ts';
import { asBody, bodyOf } from '../body.ts';
import { answer, invalid, readChoice, readList, readText } from './answers.ts';
import { labelIn, PRIORITY_LABELS, REGION_LABELS, SCENARIO_LABELS, SCENARIOS, WALLETS } from './vocabulary.ts';

type Keywords = Record<string, RegExp>;

/**
 * Order matters, since `contractIn` takes the first key that matches. Travel comes last because
 * its single character 去 matches very widely. The lookbehind keeps 手续费, a handling fee, from
 * counting as 续费, a renewal.
 */
const SCENARIO_WORDS: Keywords = {
  subscription: /订阅|续订|(?<!手)续费|会员/,
  shopping: /购买|购物|海淘|电商|收货/,
  travel: /旅行|旅游|酒店|出差|机票|度假|去/,
};

/**
 * A sentence that names two places gets the one listed first here, not the one mentioned first.
 */
const REGION_WORDS: Keywords = {
  JP: /日本|东京|大阪|京都/,
  SG: /新加坡/,
  TH: /泰国|曼谷|清迈/,
  HK: /香港/,
  US: /美国|纽约|旧金山/,
  GB: /英国|伦敦/,
  EU: /欧洲|巴黎|柏林|罗马/,
};

const WALLET_WORDS: Keywords = {
  'Apple Pay': /apple\s*pay/i,
  'Google Pay': /google\s*pay/i,
  'Samsung Pay': /samsung\s*pay/i,
};

const PRIORITY_WORDS: Keywords = {
  fees: /手续费|费用|便宜|省钱|汇率/,
  control: /扣款|停止|取消|控制/,
  protection: /售后|保障|争议|退款/,
};

/**
 * The keys also build the `AMOUNT` pattern, so a new word extends both the search and the lookup.
 * It would need escaping if it held a character special to regular expressions.
 */
const CURRENCIES: Record<string, string> = {
  美元: 'USD',
  美金: 'USD',
  欧元: 'EUR',
  日元: 'JPY',
  港币: 'HKD',
  元: 'CNY',
};
/**
 * A number counts only with a currency word after it or a dollar sign before it, so the 3 in "3天"
 * is not taken for a budget.
 */
const AMOUNT = new RegExp(`(\\d[\\d,]*(?:\\.\\d+)?)\\s*(${Object.keys(CURRENCIES).join('|')})|\\$\\s*(\\d[\\d,]*)`);

/**
 * Returns keys in table order. The patterns have no `g` flag, so `test` carries no position over
 * from one call to the next.
 */
const keysFound = (text: string, words: Keywords) => Object.keys(words).filter((key) => words[key]?.test(text));

/**
 * "1,000美元" gives the amount 1000 and USD. With a dollar sign there is no unit word, so the lookup
 * fails and USD is the fallback. Without a match the empty string becomes 0, which yields null.
 */
function budgetIn(text: string): Budget | null {
  const [, named, unit = '', dollars] = AMOUNT.exec(text) ?? [];
  const amount = Number((named ?? dollars ?? '').replaceAll(',', ''));
  // The amount must also stay finite when multiplied by 100, which a very long run of digits would
  // not.
  return amount > 0 && Number.isFinite(amount * 100) ? { amount, currency: CURRENCIES[unit] ?? 'USD' } : null;
}

/** A contract with its labels. They are made from the conditions alone, never from the consumer's words. */
export function describe(contract: SelectionContract): SavedIntent {
  const scenarioLabel = labelIn(SCENARIO_LABELS, contract.scenario);
  const regionLabel = contract.region && labelIn(REGION_LABELS, contract.region);
  const priorityLabels = contract.priorities.map((priority) => labelIn(PRIORITY_LABELS, priority));
  const summary = `${regionLabel ?? ''}${scenarioLabel}，${priorityLabels.join('、')}`;
  return { ...contract, summary, scenarioLabel, regionLabel, priorityLabels };
}

/** The conditions that a sentence's keywords name. */
export function contractIn(text: string): SelectionContract {
  // Without a priority keyword 'balanced' fills in, so `priorities` has at least one entry and its
  // first is the primary one.
  const [primaryPriority = 'balanced', ...lesser] = keysFound(text, PRIORITY_WORDS);
  return {
    scenario: keysFound(text, SCENARIO_WORDS)[0] ?? 'travel',
    region: keysFound(text, REGION_WORDS)[0] ?? null,
    budget: budgetIn(text),
    requestedWallet: keysFound(text, WALLET_WORDS)[0] ?? null,
    priorities: [primaryPriority, ...lesser],
    primaryPriority,
  };
}

function interpret(text: string): InterpretedIntent {
  const intent = describe(contractIn(text));
  // Searched again because the contract falls back to 'travel' and cannot show whether the
  // scenario was really named. Only a missing scenario asks for clarification.
  const [scenario] = keysFound(text, SCENARIO_WORDS);
  const evidence = [
    scenario && `识别到消费场景：${intent.scenarioLabel}`,
    intent.region && `提到了地区：${intent.regionLabel}`,
    intent.budget && '给出了预算上限',
    intent.requestedWallet && `希望支持 ${intent.requestedWallet}`,
    intent.primaryPriority !== 'balanced' && `最在意：${intent.priorityLabels[0]}`,
  ].filter((line) => typeof line === 'string');
  // Confidence runs from 45 with no clue to 95 with five. "去东京旅行，用Apple Pay，少手续费" gives scenario,
  // region, wallet and priority, hence 85.
  return {
    ...intent,
    confidence: 45 + 10 * evidence.length,
    evidence: evidence.length > 0 ? evidence : ['没有找到明确的消费线索'],
    needsClarification: !scenario,
    clarification: scenario ? null : '这次更接近旅行、订阅，还是海外购物？',
  };
}

function readBudget(value: unknown): Budget {
  const { amount, currency } = asBody(value);
  // A number sent as a string, such as "100", is refused rather than converted.
  if (typeof amount !== 'number' || amount <= 0) throw invalid('预算不是有效数值');
  return { amount, currency: readText(currency, '币种', 3, 3) };
}

/**
 * The optional fields treat a missing value and an empty string alike: both become null.
 * `primaryPriority` is checked on its own and is not compared with the list.
 */
export function readContract(value: unknown): SelectionContract {
  const { scenario, region, budget, requestedWallet, priorities, primaryPriority } = asBody(value);
  const readPriority = (priority: unknown) => readChoice(priority, '优先级', Object.keys(PRIORITY_LABELS));
  return {
    scenario: readChoice(scenario, '场景', SCENARIOS),
    region: region ? readText(region, '地区', 2, 2) : null,
    budget: budget ? readBudget(budget) : null,
    requestedWallet: requestedWallet ? readChoice(requestedWallet, '移动钱包', WALLETS) : null,
    priorities: readList(priorities, '优先级', readPriority, 1),
    primaryPriority: primaryPriority ? readPriority(primaryPriority) : null,
  };
}

export function interpretationRoutes(api: Hono): void {
  api.post('/intent/interpret', async (c) =>
    answer(c, interpret(readText((await bodyOf(c)).text, '消费需求', 4, 500))),
  );
}
