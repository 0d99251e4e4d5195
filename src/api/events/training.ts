import type { Read } from '@/services/data/reads';

import { selectEvents, toFacts, type EventFacts } from './facts';

/** The event in which people practice with new features of the app. */
export const TRAINING_EVENT_NAME = process.env.EXPO_PUBLIC_TRAINING_EVENT_NAME ?? 'Crew Training Day';

/** Null when no event has this name, or more than one. */
export const trainingEvent: Read<EventFacts | null> = {
  name: ['events', 'training'],
  async load() {
    const { data } = await selectEvents().eq('event_name', TRAINING_EVENT_NAME).limit(2).throwOnError();
    return data.length === 1 ? toFacts(data[0]!) : null;
  },
};
