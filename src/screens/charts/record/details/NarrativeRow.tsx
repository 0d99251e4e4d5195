import { useNavigation } from '@react-navigation/native';

import type { IconName } from '@/components/basics/Icon';
import { mergeTexts } from '@/lib/text/mergeTexts';
import { useNote } from '@/contexts/charts/notes';
import { useChart } from '@/contexts/charts/ChartProvider';

import { RecordRow } from './RecordRow';

interface NarrativeRowProps {
  label: string;
  /** The editor's title, if it isn't the label. */
  title?: string;
  /** The chart's column that the editor saves. */
  field: 'arrival_staff_detail' | 'intake_notes' | 'treatment_notes' | 'field_report';
  text: string | null;
  placeholder: string;
  icon: IconName;
}

/** A text of the chart. Its editor overwrites nothing newer, so it opens from an older copy too. */
export function NarrativeRow({ label, title = label, field, text, ...row }: NarrativeRowProps) {
  const { navigate } = useNavigation();
  const { chart } = useChart();
  const note = useNote(chart!.id, field);
  const isUnsent = note !== undefined && note.text !== note.stored;
  const open = () =>
    navigate('NarrativeEditor', { chartId: chart!.id, field, initialValue: text ?? '', title });
  return (
    <RecordRow
      {...row}
      label={isUnsent ? `${label} · ${note.isLate || note.refusal ? 'not sent yet' : 'being sent'}` : label}
      value={isUnsent ? mergeTexts(note.stored, note.text, text ?? '').text : text}
      onPress={open}
    />
  );
}
