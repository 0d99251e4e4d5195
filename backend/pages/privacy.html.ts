import { html } from './kit/html';
import { mailTo, textPage } from './kit/textPage';

export default () =>
  textPage('Privacy Policy', 'What the Halvoric Event Medical app knows about you, and who can see it.', {
    'Where you are':
      'While you work on a unit, dispatchers and colleagues can see where it is, and your route is saved. ' +
      'Where you check in and out is saved with your hours; you, reviewers, payroll, schedulers and managers can see it.',
    'Your work':
      'Schedulers see your shifts, hours and availability; colleagues see your name, role, picture and contact details.',
    'Your phone number':
      'We never share mobile numbers, or consent to texts, with third parties or affiliates for marketing.',
    Patients: 'Their care team and chart reviewers can read their charts.',
    'Your rights': html`Ask ${mailTo('privacy@halvoric.example')} what is kept about you.`,
  });
