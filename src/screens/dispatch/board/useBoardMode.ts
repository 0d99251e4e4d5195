import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { useState } from 'react';

export type CreationMode = 'new_incident' | 'new_unit' | 'new_location';

/** Where the dispatcher is; `event_select` is the board itself. */
export type BoardMode = 'event_select' | 'incident_detail' | CreationMode;

const BACK = new Set(['GO_BACK', 'POP']);

interface BoardModeOptions {
  start: BoardMode;
  leaveBoard: () => void;
  /** Whether that leads to another view of the same screen. */
  staysOnScreen: boolean;
}

/** What lies over the board. Going back closes that first, also with the phone's or the browser's own back. */
export function useBoardMode({ start, leaveBoard, staysOnScreen }: BoardModeOptions) {
  const navigation = useNavigation();
  const [mode, setMode] = useState(start);
  const [incidentId, setIncidentId] = useState<string | null>(null);
  const isOnBoard = mode === 'event_select';

  function showBoard() {
    setMode('event_select');
    setIncidentId(null);
  }
  const goBack = () => (isOnBoard ? leaveBoard() : showBoard());
  usePreventRemove(!isOnBoard || staysOnScreen, ({ data: { action } }) => {
    if (BACK.has(action.type)) goBack();
    else navigation.dispatch(action);
  });

  return {
    mode,
    isOnBoard,
    /** The open incident's. */
    incidentId,
    showBoard,
    create: (form: CreationMode) => {
      setMode(form);
      setIncidentId(null);
    },
    openIncident: (id: string) => {
      setIncidentId(id);
      setMode('incident_detail');
    },
    goBack,
  };
}
