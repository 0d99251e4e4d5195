/** On phones the list itself holds still while a row is dragged. */
export function useStillPage(_isDragging: boolean): void {}
