import { html } from './kit/html';
import { mailTo, textPage } from './kit/textPage';

export default () =>
  textPage('Help & Support', 'Who helps with what.', {
    'On shift': 'Ask your lead or the dispatcher. They can correct your check-in and your unit.',
    'You can’t sign in':
      'Press “Forgot password?” on the sign-in page. We email a link to the address we have on file.',
    'Anything else': html`Write to ${mailTo('support@halvoric.example')}.`,
  });
