import { toIsoDate } from './dateEntry';

/** What the barcode on the back of a driver's license or identity card tells. Texts are empty where it has none. */
export interface IdScanResult {
  firstName: string;
  lastName: string;
  middleName: string;
  /** 1990-12-31 */
  dateOfBirth: string | null;
  gender: 'Male' | 'Female' | 'Unknown';
  rawData: string;
}

/** The first element stands on the header's line, right behind the letters that say what kind of card it is. */
const HEADER = /^.*(?:ANSI |AAMVA).*?(?:DL|ID)(?=D[A-Z]{2})/;
/** What cards say in place of a name that there isn't. */
const NO_NAME = /^(none|unavl)$/i;
const SEXES: Record<string, IdScanResult['gender']> = { '1': 'Male', '2': 'Female' };

/** Each line of the barcode's text holds one element: three letters that name it, then its value. */
export function parseAAMVABarcode(rawData: string): IdScanResult {
  const elements = new Map(
    rawData.split(/[\r\n]+/).map((line) => {
      const element = line.replace(HEADER, '').trim();
      return [element.slice(0, 3), element.slice(3).trim()];
    }),
  );
  const valueOf = (name: string) => (elements.get(name) ?? '').replace(NO_NAME, '');
  // Older cards hold all given names in one element.
  const [firstGiven = '', ...otherGiven] = valueOf('DCT').split(',');
  return {
    firstName: titleCase(valueOf('DAC') || firstGiven),
    lastName: titleCase(valueOf('DCS')),
    middleName: titleCase(valueOf('DAD') || otherGiven.join(' ')),
    dateOfBirth: readBirthDate(valueOf('DBB')),
    gender: SEXES[valueOf('DBC')] ?? 'Unknown',
    rawData,
  };
}

/** Reads a date such as 12311990. */
function readBirthDate(digits: string): string | null {
  const [, month, day, year] = /^(\d{2})(\d{2})(\d{4})/.exec(digits) ?? [];
  return Number(year) > 1900 ? toIsoDate(Number(year), Number(month), Number(day)) : null;
}

/** O'NEIL-SMITH becomes O'Neil-Smith. */
function titleCase(name: string): string {
  return name
    .trim()
    .toLowerCase()
    .replace(/(^|[\s'’.-])\S/g, (start) => start.toUpperCase());
}
