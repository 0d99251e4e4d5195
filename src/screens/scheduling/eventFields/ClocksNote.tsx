import { Text } from '@/components/basics/Text';
import { shortZoneNameAt, type Zone } from '@/lib/time/zoneTime';

interface ClocksNoteProps {
  /** The venue's. Without one the phone's clocks count. */
  zone: Zone;
  /** Clocks have other names in winter than in summer. */
  at: string;
}

/** Says by whose clocks the times of a form are read. */
export function ClocksNote({ zone, at }: ClocksNoteProps) {
  return (
    <Text size="note" color="textQuiet">
      {`Times shown in ${zone ? "the venue's" : "this phone's"} time zone (${shortZoneNameAt(at, zone)}).`}
    </Text>
  );
}
