import { Meanwhile, PendingProtocol } from './PendingProtocol';

export function CodeFreezeWizard() {
  return (
    <PendingProtocol
      title="CODE FREEZE"
      color="#3b82f6"
      heading="Protocol Steps Pending"
      state="The Code Freeze protocol steps and timer intervals are being finalized by Halvoric clinical operations."
      announcement="Once provided, this wizard will include:"
      plans={[
        'Step-by-step protocol guidance',
        'Per-step countdown timers',
        'Automated event logging',
        'Protocol-specific narrative template',
        'Medical director review workflow',
      ]}
    >
      <Meanwhile
        title="Manual Documentation"
        text="Until the guided protocol is available, document code freeze events in the Treatment Notes field on the Details tab."
      />
    </PendingProtocol>
  );
}
