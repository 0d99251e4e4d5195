import type { ReactNode } from 'react';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';

interface StepButtonsProps {
  goBack: () => void;
  isBusy?: boolean;
  /** The button that leads on. The last step may have another one. */
  children: ReactNode;
}

/** For the `footer` of a StepsScreen. */
export function StepButtons({ goBack, isBusy, children }: StepButtonsProps) {
  return (
    <Row gap="sm" align="stretch">
      <Column fill>
        <Button kind="secondary" label="Back" disabled={isBusy} onPress={goBack} />
      </Column>
      <Column fill>{children}</Column>
    </Row>
  );
}
