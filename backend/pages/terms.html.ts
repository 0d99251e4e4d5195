import { textPage } from './kit/textPage';

export default () =>
  textPage(
    'Terms of Service',
    'Halvoric Event Medical gives this app to its staff and to the clients whose events it covers.',
    {
      'Your account':
        'It is yours alone. What is done with it is recorded under your name: lock your phone, and share no password.',
      Patients:
        'You see their records in order to treat them. Use them for nothing else, and pass nothing on.',
      Emergencies:
        'The app may be without a signal. Where a life is in danger, use the radio or call 911 first.',
    },
  );
