import type { Read } from '@/services/data/reads';

import { selectEvents, toFacts, type EventFacts } from './facts';

/** Where people practise with what is new. */
export const TRAINING_EVENT_NAME = process.env.EXPO_PUBLIC_TRAINING_EVENT_NAME ?? 'Crew Training Day';

/** Null when there is none, or more than one. */
export const trainingEvent: Read<EventFacts | null> = {
  name: ['events', 'training'],
  async load() {
    const { data } = await selectEvents().eq('event_name', TRAINING_EVENT_NAME).limit(2).throwOnError();
    return data.length === 1 ? toFacts(data[0]!) : null;
  },
};
