import { AUDIT_FLAGS, auditRights, setAuditFlag, type AuditFlag } from '@/api/accounts/auditFlags';
import { Section } from '@/components/basics/SectionTitle';
import { useSending } from '@/components/forms/useSending';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { NotLoaded } from '@/components/states/NotLoaded';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';

interface AuditFlagsPanelProps {
  userId: string;
  isLocked: boolean;
}

/** The user's rights to follow what others do. Each switch is saved at once, apart from the form around the panel. */
export function AuditFlagsPanel({ userId, isLocked }: AuditFlagsPanelProps) {
  const loaded = useLoaded(auditRights(userId));
  const { data: rights } = loaded;
  const { isSending, run } = useSending();

  const change = (id: string, flag: AuditFlag, isOn: boolean) =>
    run(
      () =>
        showAtOnce(
          auditRights(userId),
          (held) => ({ ...held, [flag]: isOn }),
          () => setAuditFlag(id, flag, isOn),
        ),
      { failureMessage: 'Update failed' },
    );

  return (
    <Section
      icon="shield-checkmark-outline"
      title="Monitoring"
      hint="Supabase-only flags. Saves immediately on toggle and is itself audited."
    >
      {rights ? (
        <RowGroup>
          {AUDIT_FLAGS.map(({ column, label, hint }) => (
            <SwitchRow
              key={column}
              title={label}
              subtitle={hint}
              disabled={isSending || isLocked}
              value={rights[column]}
              onValueChange={(isOn) => void change(rights.id, column, isOn)}
            />
          ))}
        </RowGroup>
      ) : (
        <NotLoaded {...loaded} failedTitle="Failed to load audit flags" />
      )}
    </Section>
  );
}
