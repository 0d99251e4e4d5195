/** The mail by which a new colleague chooses their first password. */
export const welcome = (to: string, firstName: string, link: string) => ({
  to,
  subject: 'Welcome to Sentrova',
  text:
    `Hello ${firstName}, install the app on your phone, then choose a password by this link. It works for an hour; ` +
    'after that, "Forgot password" in the app sends you a new one.',
  link,
});
