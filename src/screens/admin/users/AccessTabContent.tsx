import {
  ACCESS_LEVELS,
  accessLock,
  grantsAdmin,
  LEVEL_DEFAULT_PERMISSIONS,
  mayGive,
  PERMISSION_FLAGS,
  PERMISSION_KEYS,
  type Editor,
} from '@/api/accounts/vocabulary';
import { DIVISIONS } from '@/api/divisions';
import { Section } from '@/components/basics/SectionTitle';
import { DropdownField } from '@/components/fields/DropdownField';
import { RowGroup } from '@/components/lists/RowGroup';
import { FormColumns } from '@/components/screen/Columns';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';

import { AuditFlagsPanel } from './AuditFlagsPanel';
import type { AccountTabProps } from './DetailsTabContent';
import { PermissionCheckbox } from './PermissionCheckbox';

const STATUSES = [
  { label: 'Active', value: 'active' },
  { label: 'Inactive', value: 'inactive' },
];

const NOBODY: Editor = { id: '', levelNumber: 0, canGiveAdmin: false };

/** What somebody may do. What the editor may not change is locked, and the server refuses it too. */
export function AccessTabContent({ user, form, values }: AccountTabProps) {
  const editor: Editor = useAuth().userProfile ?? NOBODY;
  const lock = accessLock(editor, user);
  const editsAdmin = grantsAdmin(editor);
  const levels = ACCESS_LEVELS.filter(
    ({ number }) => number <= editor.levelNumber || number === user.levelNumber,
  );

  function chooseLevel(number: number) {
    const { label } = ACCESS_LEVELS.find((level) => level.number === number)!;
    const { canGiveAdmin, ...defaults } = LEVEL_DEFAULT_PERMISSIONS[number]!;
    showAlert(
      'Apply Default Permissions?',
      `Set permissions to the defaults for ${label}? You can adjust individual permissions after.`,
      [
        { text: 'Keep Current', style: 'cancel', onPress: () => form.set('levelNumber', number) },
        {
          text: 'Apply Defaults',
          onPress: () =>
            form.change({ levelNumber: number, ...defaults, ...(editsAdmin && { canGiveAdmin }) }),
        },
      ],
    );
  }

  return (
    <>
      <FormColumns>
        <DropdownField
          label="Status"
          placeholder="Select status..."
          helperText="Inactive users cannot log in to the app"
          disabled={lock !== null}
          options={STATUSES}
          value={values.status}
          onValueChange={(status) => form.set('status', status as typeof values.status)}
        />
        <DropdownField
          label="Access Level"
          placeholder="Select access level..."
          helperText={
            lock ??
            'Higher levels unlock additional features and permissions. You can assign up to your own level.'
          }
          disabled={lock !== null}
          options={levels.map(({ label, number }) => ({ label, value: String(number) }))}
          value={String(values.levelNumber)}
          onValueChange={(number) => chooseLevel(Number(number))}
        />
        <DropdownField
          label="Division"
          placeholder="Select division..."
          helperText="The user's assigned division affects shift visibility"
          options={DIVISIONS}
          value={values.division}
          onValueChange={(division) => form.set('division', division)}
        />
      </FormColumns>
      <Section title="Permissions">
        <RowGroup>
          {PERMISSION_KEYS.filter((key) => key !== 'canGiveAdmin' || editsAdmin).map((key) => (
            <PermissionCheckbox
              key={key}
              label={PERMISSION_FLAGS[key].label}
              checked={values[key]}
              disabled={lock !== null || !(values[key] || user[key] || mayGive(editor, key))}
              onToggle={(isOn) => form.set(key, isOn)}
            />
          ))}
        </RowGroup>
      </Section>
      {editsAdmin && <AuditFlagsPanel userId={user.id} isLocked={lock !== null} />}
    </>
  );
}
