import { textPage } from './kit/textPage';

export default () =>
  textPage(
    'Terms of Service',
    'Halvoric Event Medical gives this app to its staff and to the clients whose events it covers.',
    {
      'Your account':
        'It is yours alone. Everything done with it is recorded under your name: lock your phone, and never share your password.',
      Patients:
        'You see their records to treat them. Don’t use them for anything else, and don’t share them.',
      Emergencies: 'The app may have no signal. If a life is in danger, use the radio or call 911 first.',
    },
  );
