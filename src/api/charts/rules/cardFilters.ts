import { isNamed } from '@/lib/text/containsText';

import type { ChartCard } from '../eventCharts';

export type CardTab = 'my' | 'active' | 'completed' | 'all';

interface CardFilter {
  tab: CardTab;
  /** Finds patients of every tab. */
  search: string;
  /** A tent's legacy id. */
  tent: string | null;
}

/** Whether the chart isn't completed and nobody has asked to delete it. */
export const isActive = (card: ChartCard) => !card.isCompleted && !card.isDeletionPending;

/** Deletions that wait for a decision come first, then the newest patients. */
export function shownCards(cards: readonly ChartCard[], filter: CardFilter): ChartCard[] {
  const text = filter.search.trim();
  const isInTab = TABS[filter.tab];
  return cards
    .filter(
      (card) =>
        (text ? isNamed([card.patientName || 'Unknown', card.chiefComplaint], text) : isInTab(card)) &&
        (!filter.tent || card.treatmentFacility === filter.tent),
    )
    .sort(
      (one, other) =>
        Number(other.isDeletionPending) - Number(one.isDeletionPending) ||
        (other.intakeTime ?? '').localeCompare(one.intakeTime ?? ''),
    );
}

const TABS: Record<CardTab, (card: ChartCard) => boolean> = {
  my: (card) => card.isMine,
  active: isActive,
  completed: (card) => card.isCompleted,
  all: () => true,
};
