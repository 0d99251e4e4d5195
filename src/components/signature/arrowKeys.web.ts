import type { KeyboardEvent } from 'react';

const STEPS: Record<string, [right: number, down: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

export const followArrowKeys = (onStep: (right: number, down: number) => void) => ({
  tabIndex: 0 as const,
  onKeyDown(event: KeyboardEvent) {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    onStep(...step);
  },
});
