/*
 * Holds the scenario, intent, text and chosen card, and keeps the live catalogue in step with
 * them. Each change of conditions goes through query, whose new object sets off the effect that
 * loads the catalogue. The answer is stored with the conditions it belongs to. Status and cards
 * are derived from that pair on render, so they count as loading until the present conditions are
 * answered.
 */
import { useEffect, useState } from 'react';
import { useActions } from '../../kit/use-actions.ts';
import { catalogQuery, type LiveCatalog, toProductCards } from '../../lib/catalog.ts';
import type { InterpretedIntent } from '../../lib/intent.ts';
import { ask, dataOf, get, post, requestData } from '../../lib/service.ts';

/**
 * 'empty' means the service answered without products; 'error' means that no usable answer came.
 */
export type CatalogStatus = 'loading' | 'ready' | 'empty' | 'error';

/**
 * Told apart by identity, not content, so these objects must be replaced and not changed in place.
 */
interface Conditions {
  scenario: string;
  intent?: InterpretedIntent;
}

interface CatalogState {
  status: CatalogStatus;
  answer?: LiveCatalog;
  rankingBoundary?: string;
}

const UNANSWERED: CatalogState = { status: 'loading' };

/**
 * Failures become a status instead of a rejection, which is why the effect below needs no catch.
 */
async function loadLiveCatalog({ scenario, intent }: Conditions): Promise<CatalogState> {
  try {
    const reply = await ask<LiveCatalog>(get('card-catalog', catalogQuery(scenario, intent)));
    const answer = dataOf(reply, '实时目录暂时没有响应');
    const status = answer.products.length > 0 ? 'ready' : 'empty';
    return { status, answer, rankingBoundary: reply.meta?.rankingBoundary };
  } catch {
    return { status: 'error' };
  }
}

export type Selection = ReturnType<typeof useSelection>;

/** What the consumer asked for, and the live catalogue's answer to it. */
export function useSelection() {
  const [conditions, setConditions] = useState<Conditions>({ scenario: 'travel' });
  const [answered, setAnswered] = useState<{ conditions: Conditions; catalog: CatalogState }>();
  const [selectedIndex, setSelectedIndex] = useState(0);
  const [text, setText] = useState('');
  const { busy, error: intentError, setError: setIntentError, run } = useActions();

  useEffect(() => {
    // When the conditions change before the reply, the cleanup marks this load and its late answer
    // is dropped. The request itself is not cancelled.
    let superseded = false;
    loadLiveCatalog(conditions).then((catalog) => {
      if (!superseded) setAnswered({ conditions, catalog });
    });
    return () => {
      superseded = true;
    };
  }, [conditions]);

  /** The copy makes it a new query even for the conditions in force. */
  function query(next: Conditions): void {
    setConditions({ ...next });
    // The old index belonged to the old list, so the choice returns to the first card.
    setSelectedIndex(0);
  }

  const applyIntent = (intent: InterpretedIntent) => query({ scenario: intent.scenario, intent });

  function chooseScenario(scenario: string): void {
    setIntentError('');
    query({ scenario });
  }

  function interpretIntent(sentence = text): Promise<void> {
    setText(sentence);
    return run('interpreting', async () => {
      // If the request fails, applyIntent is not reached and the earlier conditions stay in force.
      applyIntent(await requestData(post('intent/interpret', { text: sentence.trim() }), '这句话暂时无法理解'));
    });
  }

  const { scenario, intent } = conditions;
  const { status, answer, rankingBoundary } = answered?.conditions === conditions ? answered.catalog : UNANSWERED;
  // An answer that names another scenario than the one asked for yields no cards.
  const cards = answer?.scenario === scenario ? toProductCards(answer, scenario, intent, rankingBoundary ?? '') : [];

  return {
    scenario,
    intent,
    catalogStatus: status,
    cards,
    selectedCard: cards[selectedIndex],
    text,
    interpreting: busy !== '',
    intentError,
    setText,
    setIntentError,
    selectCard: setSelectedIndex,
    applyIntent,
    chooseScenario,
    interpretIntent,
    retry: () => query(conditions),
  };
}
