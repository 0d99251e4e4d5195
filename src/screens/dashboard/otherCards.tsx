import type { ComponentType } from 'react';

import { FeedSection } from '@/components/feed/FeedSection';
import { NewPostButton } from '@/components/feed/NewPostButton';
import { EventFeedbackCard } from '@/components/support/EventFeedbackCard';
import { MyPickupsCard } from '@/components/travel/MyPickupsCard';
import { MyTravelCard } from '@/components/travel/MyTravelCard';
import { changed } from '@/services/data/reads';

interface OtherCard {
  Card: ComponentType;
  /** The first part of the names of the card's reads, which load again when the page is pulled down. */
  topic?: string;
}

/**
 * What other features bring to the home page: a line each, where it belongs. A card takes no room as long as it has
 * nothing to say.
 */
const OTHER_CARDS: Record<'header' | 'travel' | 'surveys' | 'feed', OtherCard[]> = {
  /** At the end of the header's buttons. */
  header: [{ Card: NewPostButton }],
  /** Flights, lodging and pickups. */
  travel: [
    { Card: MyTravelCard, topic: 'travel' },
    { Card: MyPickupsCard, topic: 'pickups' },
  ],
  /** What somebody is asked after an event. */
  surveys: [{ Card: EventFeedbackCard, topic: 'surveys' }],
  /** The photo feed. */
  feed: [{ Card: FeedSection, topic: 'feed' }],
};

export function OtherCards({ place }: { place: keyof typeof OTHER_CARDS }) {
  return OTHER_CARDS[place].map(({ Card }, index) => <Card key={index} />);
}

export function reloadOtherCards(): void {
  for (const { topic } of Object.values(OTHER_CARDS).flat()) if (topic) changed(topic);
}
