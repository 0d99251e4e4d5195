import { useNavigation } from '@react-navigation/native';
import type { ReactElement, ReactNode } from 'react';

import { FocusFollows } from '../screen/FocusFollows';
import { Screen } from '../screen/Screen';
import { ScreenHeader } from '../screen/ScreenHeader';
import { useSettledTaps } from '../screen/SettledTaps';

import { StepDots } from './StepDots';
import { StepPager } from './StepPager';
import { useSystemBack } from './useSystemBack';

interface StepsScreenProps {
  /** The titles of the steps that are known so far. */
  titles: readonly string[];
  step: number;
  onStep: (step: number) => void;
  /** While the result is being stored. The back arrow and the cross do nothing then. */
  isBusy: boolean;
  /** Doesn't mark the earlier steps as done, for steps that may be left unfinished. */
  marksCurrentOnly?: boolean;
  maxWidth?: number;
  footer: (goBack: () => void) => ReactElement | null;
  /** One child for each title. */
  children: ReactNode;
  /** Lies over the steps. */
  overlay?: ReactNode;
}

/**
 * Leads through something step by step. The back arrow leads to the step before, or from the first step out of the screen.
 * The cross always leaves it.
 */
export function StepsScreen({
  titles,
  step,
  onStep,
  isBusy,
  marksCurrentOnly,
  maxWidth,
  footer,
  children,
  overlay,
}: StepsScreenProps) {
  const navigation = useNavigation();
  function goBack() {
    if (isBusy) return;
    if (step > 0) onStep(step - 1);
    else navigation.goBack();
  }
  useSystemBack(step > 0 || isBusy, goBack);
  useSettledTaps(step);
  return (
    <FocusFollows part={step}>
      <Screen
        scroll={false}
        maxWidth={maxWidth}
        header={
          <>
            <ScreenHeader
              title={titles[step]}
              onBack={goBack}
              rightIcon="close"
              rightLabel="Close"
              rightDisabled={isBusy}
              onRightPress={navigation.goBack}
            />
            {titles.length > 1 && (
              <StepDots step={step} count={titles.length} marksCurrentOnly={marksCurrentOnly} />
            )}
          </>
        }
        footer={footer(goBack)}
      >
        <StepPager step={step}>{children}</StepPager>
        {overlay}
      </Screen>
    </FocusFollows>
  );
}
