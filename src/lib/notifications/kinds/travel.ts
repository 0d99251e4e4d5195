/*
 * Describes travel notifications on a shared base that opens MyTravel unless a kind names another
 * screen. Each call of toast runs once, while the table is built, and returns the function that
 * later words the toast from the notification's data.
 */
import { shorten } from '@/lib/text/shorten';

import { kinds, MAX_TEXT_LENGTH, type ToastWords } from './kind';

const travel = {
  category: 'travel',
  icon: 'notifications',
  tier: 'attention',
  fields: ['messageText'],
  choice: null,
  open: { screen: 'MyTravel' },
} as const;

/**
 * Only a missing messageText gives way to the textless words. An empty one stays, so the toast
 * then has a title and an empty body.
 */
const toast =
  (emoji: string, title: string, textless: string) =>
  ({ messageText }: { messageText?: string }): ToastWords => ({
    title,
    body: shorten(messageText ?? textless, MAX_TEXT_LENGTH),
    icon: { emoji },
  });

/**
 * Kinds with leftToSystem keep their words but stay out of HANDLED_TYPES.
 */
export const travelKinds = kinds({
  travel: travel,
  travel_booked: {
    ...travel,
    toast: toast('✈️', 'Travel Booked', 'Your travel has been booked.'),
    leftToSystem: true,
  },
  travel_request_created: {
    ...travel,
    toast: toast('✈️', 'Travel Request', 'A travel request was created.'),
    leftToSystem: true,
  },
  travel_lodging_assigned: {
    ...travel,
    toast: toast('🛏️', 'Lodging assigned', 'Your lodging has been set — check My Travel for details.'),
  },
  travel_pickup_assigned: {
    ...travel,
    toast: toast('🚐', 'Airport ride assigned', 'Your ride is set — check My Travel for details.'),
  },
  travel_pickup_driver_assigned: {
    ...travel,
    open: { screen: 'MyPickups' },
    toast: toast(
      '🚐',
      'New airport pickup',
      'You have been assigned an airport pickup — check My Pickups for details.',
    ),
  },
  travel_pickup_driver_changed: { ...travel, open: { screen: 'MyPickups' } },
  load_driver_changed: { ...travel, open: { screen: 'MyBols' } },
  travel_to_replan: { ...travel, open: 'stay' },
});
