import { html } from './kit/html';
import { mailTo, textPage } from './kit/textPage';

export default () =>
  textPage('Privacy Policy', 'What the Halvoric Event Medical app knows about you, and who can see it.', {
    'Where you are':
      'While you work a shift, dispatchers see where your unit is. At other times nobody does.',
    'Your work':
      'Schedulers see your shifts, hours and availability; colleagues see your name, role and picture.',
    Patients: 'Their care team and chart reviewers can read their charts.',
    'Your rights': html`Ask ${mailTo('privacy@halvoric.example')} what is kept about you.`,
  });
