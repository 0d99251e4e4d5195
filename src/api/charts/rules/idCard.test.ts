import { parseAAMVABarcode } from './idCard';

/** The text of a card's barcode. The first element stands on the line of the file's header. */
const card = (header: string, ...elements: string[]) =>
  ['@', '\x1e', `\rANSI 636001100002DL00410278ZN03190008DL${header}`, ...elements].join('\n');

test('reads who a card belongs to, also from the line of the header', () => {
  expect(
    parseAAMVABarcode(card('DCSO’NEIL-SMITH', 'DACANDRÉA', 'DADMAY', 'DBB06142011', 'DBC2')),
  ).toMatchObject({
    firstName: 'Andréa',
    lastName: 'O’Neil-Smith',
    middleName: 'May',
    dateOfBirth: '2011-06-14',
    gender: 'Female',
  });
});

test('older cards name all given names at once', () => {
  expect(parseAAMVABarcode(card('DCTJOHN,QUINCY', 'DCSADAMS', 'DBC1'))).toMatchObject({
    firstName: 'John',
    middleName: 'Quincy',
    gender: 'Male',
  });
});

test.each(['NONE', 'unavl', 'None'])('%s stands for a name that there is not', (none) => {
  expect(parseAAMVABarcode(card(`DAC${none}`, 'DCSSUHARTO', `DAD${none}`))).toMatchObject({
    firstName: '',
    lastName: 'Suharto',
    middleName: '',
  });
});

test.each(['04312001', '02292001', '19900512', '01011900', '0101'])('%s is no date of birth', (digits) => {
  expect(parseAAMVABarcode(card('DACANN', `DBB${digits}`)).dateOfBirth).toBeNull();
});

test('another code tells nothing', () => {
  expect(parseAAMVABarcode('M1REYES/SAM EABC123 JFKLAX')).toMatchObject({ firstName: '', lastName: '' });
});
