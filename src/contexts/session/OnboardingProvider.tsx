import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';

import { useStore } from '@/lib/state/store';

import { createOnboarding, type OnboardingState, type OnboardingStore } from './onboarding';

export type OnboardingContextValue = OnboardingState & OnboardingStore['operations'];

const OnboardingContext = createContext<OnboardingContextValue | null>(null);

export function OnboardingProvider({ children }: { children: ReactNode }) {
  const [onboarding] = useState(createOnboarding);
  const state = useStore(onboarding);
  useEffect(() => void onboarding.load(), [onboarding]);
  return (
    <OnboardingContext.Provider value={{ ...state, ...onboarding.operations }}>
      {children}
    </OnboardingContext.Provider>
  );
}

export function useOnboarding(): OnboardingContextValue {
  const value = useContext(OnboardingContext);
  if (!value) throw new Error('useOnboarding must be used within OnboardingProvider');
  return value;
}
