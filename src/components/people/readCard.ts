import { fetchScannedPerson, type ScannedPerson } from '@/api/digitalId';
import { readDigitalId } from '@/lib/digitalId';
import type { LegacyUserId } from '@/lib/ids';
import { formatErrorForUser, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

type Refusal = readonly [title: string, message: string];

/**
 * The person whose digital ID was scanned. Null after the user was told why nobody was found, or why this person is refused.
 */
export async function readCard(
  code: string,
  refuse: (userId: LegacyUserId) => Refusal | null,
  refusePerson: (person: ScannedPerson) => Refusal | null = () => null,
): Promise<ScannedPerson | null> {
  const card = readDigitalId(code);
  if ('fault' in card && card.fault === 'type') {
    return tell('Invalid QR Code', "This doesn't appear to be a valid Halvoric ID.");
  }
  try {
    if ('fault' in card) throw new Error(`The card's ${card.fault} is wrong`);
    const refusal = refuse(card.uid);
    if (refusal) return await tell(...refusal);
    const person = await fetchScannedPerson(card.uid);
    const secondRefusal = refusePerson(person);
    return secondRefusal ? await tell(...secondRefusal) : person;
  } catch (error) {
    console.warn('[ScanID] Error processing scan:', messageOf(error));
    return tell('Scan Error', formatErrorForUser(error, 'Unable to read this ID. Please try again.'));
  }
}

/** Waits until the user has read the message. Otherwise the camera would report the same code again at once. */
function tell(title: string, message: string): Promise<null> {
  return new Promise((resolve) => showAlert(title, message, [{ text: 'OK', onPress: () => resolve(null) }]));
}
