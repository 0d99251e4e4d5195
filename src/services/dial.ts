import { Linking } from 'react-native';

import { withoutMarks } from '@/lib/text/phoneNumber';

import { showAlert } from './alert';

/** Opens the phone's dialer. A foreign number keeps its plus. */
export async function dial(phone: string): Promise<void> {
  try {
    await Linking.openURL(`tel:${digitsOf(phone)}`);
  } catch {
    showAlert('Unable to call', 'Could not open the phone dialer.');
  }
}

/** Opens the phone's app for text messages. */
export async function writeText(phone: string): Promise<void> {
  try {
    await Linking.openURL(`sms:${digitsOf(phone)}`);
  } catch {
    showAlert('Unable to text', "Could not open the phone's messages.");
  }
}

/** Opens the phone's mail app. */
export async function writeMail(address: string): Promise<void> {
  try {
    await Linking.openURL(`mailto:${address}`);
  } catch {
    showAlert('Unable to email', 'Could not open your email client.');
  }
}

/** The digit on a phone's keypad for each letter from A to Z. */
const KEYPAD_DIGITS = '22233344455566677778889999';
const keyOf = (letter: string) => KEYPAD_DIGITS[letter.charCodeAt(0) - 65]!;

/**
 * The digits to dial. The letters of 1-800-273-TALK become digits, unless these follow as in "(8255)". An extension is left
 * out: it is dialed only once somebody answers.
 */
const digitsOf = (phone: string) =>
  withoutMarks(phone)
    .replace(/-[A-Z]+\b(?!\s*\(\d)/g, (word) => word.replace(/[A-Z]/g, keyOf))
    .replace(/(\d[^\da-z]*)(?:ext[a-z]*|x)\W*\d+\W*$/i, '$1')
    .replace(/(?!^\+)\D/g, '');
