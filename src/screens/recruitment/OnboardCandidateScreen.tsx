/*
 * Collects the details of an applicant and creates a staff account from them. The route parameters
 * prefill one entry, which the text fields, the role list and the preset cards change through a
 * shared merge function. On submit the entry is checked locally; if nothing is missing, useSave
 * takes over with a check of the applicant's status, the request and a success step. Success shows
 * a message, locks the form and closes the screen after a short delay. The request relies on the
 * local check having run, because it needs a chosen preset.
 */
import { useEffect, useState } from 'react';

import { isEmailAddress } from '@/api/accounts/contractors';
import { ROLE_OPTIONS, WITHOUT_ROLE } from '@/api/accounts/vocabulary';
import { candidateFile, onboardCandidate } from '@/api/recruitment/candidates';
import { AnswerButton } from '@/components/basics/AnswerButton';
import { Column, Row } from '@/components/basics/Box';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { DropdownField } from '@/components/fields/DropdownField';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { FormColumns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { Remark } from '@/components/states/Remark';
import type { ScreenProps } from '@/lib/navigation/routes';
import { phoneProblem } from '@/lib/text/phoneNumber';
import { ask } from '@/services/ask';
import { loadNow } from '@/services/data/reads';
import { inkOn } from '@/theme/ink';

import { ONBOARD_TEAL } from './looks';
import type { RecruitmentRoutes } from './routes';

/** The kinds of access that a new colleague can get. The server refuses any other. */
const ONBOARD_ROLE_PRESETS = [
  {
    key: 'field',
    label: 'Field Staff',
    description: 'Level 2 · charting access',
    access: { userLevel: 2, pCharting: true, pScheduling: false, pEventOps: false },
  },
  {
    key: 'lead',
    label: 'Lead / Supervisor',
    description: 'Level 5 · charting + event ops',
    access: { userLevel: 5, pCharting: true, pScheduling: false, pEventOps: true },
  },
  {
    key: 'ops',
    label: 'Operations',
    description: 'Level 4 · event ops + scheduling',
    access: { userLevel: 4, pCharting: false, pScheduling: true, pEventOps: true },
  },
] as const;

/** How long the success message shows before the screen closes. */
const SUCCESS_SHOWN_MS = 1_400;

/**
 * The held texts may be empty or have spaces at their ends; the request trims its own copies. An
 * empty primaryRole doesn't stop the save.
 */
interface Entry {
  firstName: string;
  lastName: string;
  email: string;
  phone: string;
  state: string;
  primaryRole: string;
  /**
   * Stays undefined until a preset is chosen. The type follows the keys of ONBOARD_ROLE_PRESETS,
   * so a preset added there is accepted here without another edit.
   */
  preset?: (typeof ONBOARD_ROLE_PRESETS)[number]['key'];
}

/** Makes a colleague with a login out of an applicant. */
export function OnboardCandidateScreen({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentOnboard'>) {
  // Missing parameters become empty strings, because the entry's texts are trimmed later and
  // undefined has no trim method.
  const { candidateId, firstName = '', lastName = '', email = '', phone = '', state = '' } = route.params;
  const [entry, setEntry] = useState<Entry>({ firstName, lastName, email, phone, state, primaryRole: '' });
  const [problem, setProblem] = useState<string | null>(null);
  const [isDone, setDone] = useState(false);
  const teal = useStatusInk(ONBOARD_TEAL);
  const { save, isSending } = useSave(
    () => {
      // The preset is taken out because its key means something only on this screen: the request
      // gets the access behind it. With the first name ' Ana ' and the preset 'lead', it gets
      // 'Ana', userLevel 5, pCharting true, pScheduling false and pEventOps true.
      const { preset, ...person } = entry;
      const texts = Object.entries(person).map(([name, text]) => [name, text.trim()]);
      // The non-null assertion holds because submit calls save only after whatIsMissing has seen a
      // preset. Without one, find gives undefined and reading its access throws.
      return onboardCandidate({
        ...(Object.fromEntries(texts) as typeof person),
        ...ONBOARD_ROLE_PRESETS.find(({ key }) => key === preset)!.access,
        candidateId,
      });
    },
    {
      check: () => isStillWanted(candidateId),
      entry: [entry, setEntry],
      draftKey: `account for ${candidateId}`,
      failureTitle: 'No account created',
      failureMessage: 'Could not create the account.',
      // Sets only a flag: the effect below closes the screen, so that the success message can be
      // read first.
      then: () => setDone(true),
    },
  );
  // The cleanup stops the timer if the screen is left by hand within the 1.4 seconds. Otherwise
  // goBack would run a second time and could close the screen beneath as well.
  useEffect(() => {
    if (!isDone) return;
    const timer = setTimeout(navigation.goBack, SUCCESS_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isDone, navigation]);

  function submit() {
    // A complete entry gives null, so storing the result also clears the message of an earlier
    // attempt.
    const found = whatIsMissing(entry);
    setProblem(found);
    if (!found) void save();
  }
  // Merges into the latest entry and not into the one of this render, so two changes in quick
  // succession don't undo each other.
  const change = (changes: Partial<Entry>) => setEntry((held) => ({ ...held, ...changes }));
  // Builds the props that these four inputs share. The state field stays apart because it turns
  // its text into capitals before storing it.
  const field = (name: 'firstName' | 'lastName' | 'email' | 'phone') => ({
    autoCorrect: false,
    value: entry[name],
    onChangeText: (text: string) => change({ [name]: text }),
  });

  return (
    <Screen
      header={<ScreenHeader title="Create Staff Account" onBack={navigation.goBack} />}
      footer={
        <>
          <ErrorBanner message={problem} />
          {isDone && <DoneCard />}
          <Row>
            <AnswerButton
              label={isDone ? 'Account created' : 'Create account & send welcome email'}
              fill={ONBOARD_TEAL}
              ink={inkOn(ONBOARD_TEAL, '#FFFFFF') as `#${string}`}
              busy={isSending}
              disabled={isDone}
              onPress={submit}
            />
          </Row>
        </>
      }
    >
      <FormFields isSaving={isSending || isDone}>
        <FormColumns>
          <FormField label="First name" autoCapitalize="words" {...field('firstName')} />
          <FormField label="Last name" autoCapitalize="words" {...field('lastName')} />
          <FormField label="Email" inputMode="email" autoCapitalize="none" {...field('email')} />
          <FormField label="Phone" inputMode="tel" {...field('phone')} />
          <FormField
            label="State (2-letter)"
            autoCapitalize="characters"
            autoCorrect={false}
            maxLength={2}
            value={entry.state}
            onChangeText={(text) => change({ state: text.toUpperCase() })}
          />
          <DropdownField
            label="Primary role (e.g. EMT)"
            placeholder="Select a role..."
            helperText={entry.primaryRole ? undefined : WITHOUT_ROLE}
            options={ROLE_OPTIONS}
            value={entry.primaryRole}
            onValueChange={(primaryRole) => change({ primaryRole })}
          />
        </FormColumns>
        <Section title="Role preset">
          <Column gap="sm" role="radiogroup" aria-label="Role preset">
            {ONBOARD_ROLE_PRESETS.map(({ key, label, description }) => (
              <ChoiceCard
                key={key}
                title={label}
                hint={description}
                color={teal}
                isChosen={key === entry.preset}
                onPress={() => change({ preset: key })}
              />
            ))}
          </Column>
        </Section>
        <Text size="label" color="textSecondary">
          Creates the Sentrova login, sends the welcome email, and marks this candidate Onboarded.
        </Text>
      </FormFields>
    </Screen>
  );
}

/** Asks before somebody gets an account whom a colleague may just have rejected. */
async function isStillWanted(candidateId: string): Promise<boolean> {
  // The status is looked up when saving, since it may have changed while the form was being filled
  // in. Only 'Rejected' leads to the question, whose answer then decides; another status or a
  // missing file passes without one.
  const file = await loadNow(candidateFile(candidateId));
  if (file?.candidate.status !== 'Rejected') return true;
  const name = file.candidate.fullName || 'This candidate';
  return ask('Candidate rejected', `${name} has been rejected. Create an account anyway?`, {
    yes: 'Create anyway',
    isDestructive: true,
  });
}

/**
 * Returns only the first problem, in the order required texts, form of the email address, phone,
 * preset. A text of nothing but spaces counts as missing.
 */
function whatIsMissing(entry: Entry): string | null {
  if (!entry.firstName.trim() || !entry.lastName.trim() || !entry.email.trim()) {
    return 'First name, last name, and email are required.';
  }
  if (!isEmailAddress(entry.email)) return 'Enter a valid email address.';
  // A phone message wins over a missing preset, so with both wrong the preset is mentioned only
  // after the phone number is corrected. Null means that the entry can be sent.
  return phoneProblem(entry.phone) ?? (entry.preset ? null : 'Pick a role preset.');
}

/**
 * Being a component of its own lets the screen render it only after success: its color hook then
 * belongs to this component and doesn't change the order of hooks in the screen.
 */
function DoneCard() {
  return (
    <Remark isStrong aria-live="polite" icon="checkmark-circle" color={useStatusInk(ONBOARD_TEAL)}>
      Account created — welcome email sent.
    </Remark>
  );
}
