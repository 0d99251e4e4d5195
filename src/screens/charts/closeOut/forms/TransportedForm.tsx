import { DispositionDateTimeField } from '../DispositionDateTimeField';
import { TransportFields } from '../TransportFields';
import type { DispositionFormProps } from './formProps';

export function TransportedForm({ entry, change, eventTimeZone, now }: DispositionFormProps) {
  return (
    <>
      <DispositionDateTimeField
        valueUtc={entry.at}
        timeZone={eventTimeZone}
        now={now}
        dateLabel="Transport Date"
        timeLabel="Transport Time"
        timeModalTitle="Transport Time"
        futureWarning="Transport time cannot be in the future"
        onChange={(at) => change({ at })}
      />
      <TransportFields details={entry} change={change} />
    </>
  );
}
