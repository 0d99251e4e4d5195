import { createContext, useContext, useState, type ReactNode } from 'react';

/** A part of the Shifts tab that has been opened. */
export interface ShiftsCategory {
  key: string;
  title: string;
  /** Shown beside the title, when it is above 0. */
  count?: number;
}

interface SchedulingTab {
  shiftsSelectedCategory: ShiftsCategory | null;
  setShiftsSelectedCategory: (category: ShiftsCategory | null) => void;
}

const SchedulingTabContext = createContext<SchedulingTab>({
  shiftsSelectedCategory: null,
  setShiftsSelectedCategory: () => {},
});

/** Shares the open part of the Shifts tab with the header, which names it and leads back. */
export function SchedulingTabProvider({ children }: { children: ReactNode }) {
  const [shiftsSelectedCategory, setShiftsSelectedCategory] = useState<ShiftsCategory | null>(null);
  return (
    <SchedulingTabContext value={{ shiftsSelectedCategory, setShiftsSelectedCategory }}>
      {children}
    </SchedulingTabContext>
  );
}

export function useSchedulingTab(): SchedulingTab {
  return useContext(SchedulingTabContext);
}
