import type { Block } from './paper';

/** A narcotics kit that was handed out or returned, as the turnout log records it. */
export interface HandOver {
  action: 'narcotics_signed_in' | 'narcotics_signed_out';
  logged_at: Date | string;
  provider_name: string | null;
  actor_name: string | null;
  witness_name: string | null;
  witness_signature: string | null;
}

/** What the paper says about each kit that was handed out or returned, with times in the event's time zone. */
export function handOverBlocks(handOvers: readonly HandOver[], zone: string): Block[] {
  if (handOvers.length === 0) return [{ text: 'No narcotics kit has changed hands at this event.' }];
  const format = new Intl.DateTimeFormat('en-US', {
    timeZone: zone,
    dateStyle: 'medium',
    timeStyle: 'long',
    hourCycle: 'h23',
  });
  return handOvers.map((handOver) => {
    const isOut = handOver.action === 'narcotics_signed_in';
    const holder = handOver.provider_name ?? 'Unknown';
    return {
      together: [
        { heading: isOut ? `Kit issued to ${holder}` : `Kit returned by ${holder}` },
        {
          facts: [
            ['Time', format.format(new Date(handOver.logged_at))],
            [isOut ? 'Issued by' : 'Received by', handOver.actor_name ?? 'Unknown'],
            ['Witness', handOver.witness_name ?? 'Unknown'],
          ],
        },
        { strokes: handOver.witness_signature ?? '', caption: `Signature of ${handOver.witness_name}` },
      ],
    };
  });
}
