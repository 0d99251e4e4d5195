import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { useState } from 'react';

export type CreationMode = 'new_incident' | 'new_unit' | 'new_location';

/** Where the dispatcher is; `event_select` is the board itself. */
export type BoardMode = 'event_select' | 'incident_detail' | CreationMode;

const BACK = new Set(['GO_BACK', 'POP']);

interface View {
  mode: BoardMode;
  incidentId: string | null;
}

const BOARD: View = { mode: 'event_select', incidentId: null };
const detailOf = (incidentId: string): View => ({ mode: 'incident_detail', incidentId });

interface BoardModeOptions {
  start: BoardMode;
  leaveBoard: () => void;
  /** Whether leaving the board leads to another view of the same screen. */
  staysOnScreen: boolean;
}

/** What lies over the board. Going back closes that first, also with the phone's or the browser's own back. */
export function useBoardMode({ start, leaveBoard, staysOnScreen }: BoardModeOptions) {
  const navigation = useNavigation();
  const [view, setView] = useState<View>({ mode: start, incidentId: null });
  const isOnBoard = view.mode === 'event_select';

  const goBack = () => (isOnBoard ? leaveBoard() : setView(BOARD));
  usePreventRemove(!isOnBoard || staysOnScreen, ({ data: { action } }) => {
    if (BACK.has(action.type)) goBack();
    else navigation.dispatch(action);
  });

  return {
    ...view,
    isOnBoard,
    create: (form: CreationMode) => setView({ mode: form, incidentId: null }),
    openIncident: (id: string) => setView(detailOf(id)),
    /** Leaves a form whose record is created, unless the dispatcher has gone on to another view or a new form. */
    leaveForm: (incidentId?: string) =>
      setView((now) => (now !== view ? now : incidentId ? detailOf(incidentId) : BOARD)),
    goBack,
  };
}
