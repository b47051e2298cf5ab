/**
 * Models what a consumer wants from a card in three widening shapes: the bare contract, a saved
 * form that adds display labels, and an interpreted form that adds confidence, evidence and a
 * possible question back. contractOf narrows any of them to the contract, while
 * intentFromSavedTask widens a saved one without interpreting it again. The remaining helpers turn
 * a budget, the conditions or a scenario key into text for display.
 */
export interface Budget {
  /** In whole currency units. */
  amount: number;
  currency: string;
}

/** The confirmed conditions: all that the service may keep of what a consumer said. */
export interface SelectionContract {
  scenario: string;
  region: string | null;
  budget: Budget | null;
  requestedWallet: string | null;
  priorities: string[];
  primaryPriority: string | null;
}

export interface SavedIntent extends SelectionContract {
  summary: string;
  scenarioLabel: string;
  regionLabel: string | null;
  priorityLabels: string[];
}

export interface InterpretedIntent extends SavedIntent {
  confidence: number;
  evidence: string[];
  needsClarification: boolean;
  clarification: string | null;
}

/**
 * Picks the fields by name because a wider intent also fits the parameter type, and a spread would
 * carry its summary, labels and evidence along. The priorities array is shared with the argument,
 * not copied.
 */
export function contractOf(intent: SelectionContract): SelectionContract {
  const { scenario, region, budget, requestedWallet, priorities, primaryPriority } = intent;
  return { scenario, region, budget, requestedWallet, priorities, primaryPriority };
}

export function intentFromSavedTask(saved: SavedIntent): InterpretedIntent {
  return {
    ...saved,
    confidence: 100,
    evidence: ['来自你主动保存的结构化条件', '原始描述没有被保存', '重新检查时会使用最新的已发布产品目录'],
    needsClarification: false,
    clarification: null,
  };
}

/**
 * Digits are grouped by the locale of the runtime: an amount of 3000 in USD reads "3,000 USD"
 * under an English one.
 */
export const formatBudget = ({ amount, currency }: Budget) => `${amount.toLocaleString()} ${currency}`;

/** An intent's region, budget and wallet for display; those it lacks are empty. */
export const conditionLabels = ({ regionLabel, budget, requestedWallet }: SavedIntent) => [
  regionLabel,
  budget && formatBudget(budget),
  requestedWallet,
];

interface ScenarioPreset {
  label: string;
  eyebrow: string;
  request: string;
  merchant: string;
  amount: string;
}

export const scenarioOrder = ['travel', 'subscription', 'shopping'] as const;

type Scenario = (typeof scenarioOrder)[number];

const scenarioPresets: Record<Scenario, ScenarioPreset> = {
  travel: {
    label: '东京旅行',
    eyebrow: 'TRAVEL',
    request: '带家人去东京，酒店和日常消费预算不超过 $3,000。',
    merchant: '东京 · 酒店与线下消费',
    amount: '$3,000',
  },
  subscription: {
    label: 'AI订阅',
    eyebrow: 'SUBSCRIPTION',
    request: '续订一年的AI工具，避免重复扣款，并且可以随时停止续费。',
    merchant: '数字服务 · 年度订阅',
    amount: '$199',
  },
  shopping: {
    label: '海外购物',
    eyebrow: 'ECOMMERCE',
    request: '购买一台海外设备，希望有返现，也要有争议与未收货保障。',
    merchant: '欧洲 · 跨境电商',
    amount: '$1,260',
  },
};

/** A scenario that only the service knows is shown by its key. */
export function presetOf(scenario: string): ScenarioPreset {
  // Searching the list, instead of indexing the presets with any string, narrows the key to a
  // known scenario and keeps inherited names such as "constructor" from matching.
  const known = scenarioOrder.find((key) => key === scenario);
  if (known) return scenarioPresets[known];
  return { label: scenario, eyebrow: scenario, request: scenario, merchant: scenario, amount: '—' };
}
