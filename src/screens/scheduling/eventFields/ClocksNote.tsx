import { Text } from '@/components/basics/Text';
import { shortZoneNameAt, type Zone } from '@/lib/time/zoneTime';

interface ClocksNoteProps {
  /** The venue's. Without one the phone's clocks count. */
  zone: Zone;
  /** A day to which the times belong, since a time zone has another name in summer than in winter. */
  at: string;
}

/** Says in which time zone a form shows its times. */
export function ClocksNote({ zone, at }: ClocksNoteProps) {
  return (
    <Text size="note" color="textQuiet">
      {`Times shown in ${zone ? "the venue's" : "this phone's"} time zone (${shortZoneNameAt(at, zone)}).`}
    </Text>
  );
}
