import { useEffect, useState } from 'react';

import { Button } from '@/components/basics/Button';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import type { PermissionState } from '@/lib/permissions';
import { openAppSettings, watchReturnFromSettings } from '@/services/device/permissions';

interface PermissionButtonsProps {
  state: PermissionState;
  askLabel: string;
  grantedLabel: string;
  ask: () => Promise<unknown>;
  onContinue: () => void;
  /** Without this, "Not now" shows only once the question was asked, or if the permission is denied. */
  onSkip?: () => void;
}

/** Asks for a permission. Whatever the answer, the user goes on. */
export function PermissionButtons({
  state,
  askLabel,
  grantedLabel,
  ask,
  onContinue,
  onSkip,
}: PermissionButtonsProps) {
  const { refreshPermissions } = useOnboarding();
  const [asked, setAsked] = useState(false);
  // Browsers may hide their question, and then there is never an answer.
  const skip = onSkip ?? (state === 'denied' || asked ? onContinue : undefined);

  useEffect(() => watchReturnFromSettings(() => void refreshPermissions()), [refreshPermissions]);

  async function askAndContinue() {
    setAsked(true);
    await ask();
    onContinue();
  }

  return (
    <>
      {state === 'denied' ? (
        <Button label="Open Settings" onPress={openAppSettings} />
      ) : state === 'granted' ? (
        <Button kind="done" icon="checkmark-circle" label={grantedLabel} onPress={askAndContinue} />
      ) : (
        <Button label={askLabel} onPress={askAndContinue} />
      )}
      {skip && <Button kind="plain" label="Not now" onPress={skip} />}
    </>
  );
}
