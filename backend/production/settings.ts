import { existsSync } from 'node:fs';

/** What must be set. */
const NEEDED = {
  EXPO_PUBLIC_SUPABASE_URL: 'the hosted project’s address',
  EXPO_PUBLIC_SUPABASE_ANON_KEY: 'its public key, sb_publishable_…',
  EXPO_PUBLIC_SERVER_URL: 'this server’s public address',
  SUPABASE_SECRET_KEY: 'the project’s secret key, sb_secret_…',
  DATABASE_URL: 'the address of its transaction pooler',
};

/** What doesn't work without some other settings. */
const OPTIONAL: [names: string[], loss: string][] = [
  [['MAIL_URL', 'MAIL_FROM'], 'Mails aren’t sent'],
  [['REPORTS_TO'], 'Reports about the app reach nobody'],
  [
    ['TWILIO_ACCOUNT_SID', 'TWILIO_AUTH_TOKEN', 'EXPO_PUBLIC_TEXTING_NUMBER'],
    'Texts are neither sent nor received',
  ],
  [['STRIPE_SECRET_KEY'], 'Uniforms can’t be paid for'],
  [['MAPBOX_TOKEN'], 'Addresses can’t be looked up'],
  [['AI_URL', 'AI_KEY', 'AI_SPEECH_MODEL'], 'Notes can’t be dictated'],
  [['VIEWING_KEY'], 'Administrators can’t view the app as somebody else'],
];

/** What must be an address if it is set. */
const ADDRESSES = ['EXPO_PUBLIC_SUPABASE_URL', 'EXPO_PUBLIC_SERVER_URL', 'DATABASE_URL', 'MAIL_URL'];

export interface Settings {
  /** Addresses have no slash at the end. */
  project: string;
  publicKey: string;
  origin: string;
  secretKey: string;
  databaseUrl: string;
  // Null if the firm has no account there.
  mail: { url: string; from: string } | null;
  telephone: { account: string; secret: string; number: string; url: string } | null;
  payments: { key: string; url: string } | null;
  places: { token: string } | null;
  dictation: { url: string; key: string; model: string } | null;
  /** The private key, in JSON, that signs the tokens with which somebody sees the app as somebody else. */
  viewingKey: string | null;
  /** Empty if the firm has no legacy service. */
  legacy: string;
  port: number;
}

/** Adds the settings in this file to the environment. The host's own settings prevail. */
export function loadSettingsFile(file: string): void {
  if (existsSync(file)) process.loadEnvFile(file);
}

/** Reads the settings, and names on the console all that are missing. Fails if the server can't run without them. */
export function readSettings(environment: Partial<Record<string, string>> = process.env): Settings {
  const valueOf = (name: string) => environment[name]?.trim() ?? '';
  const missing = Object.entries(NEEDED).filter(([name]) => !valueOf(name));
  if (missing.length > 0) {
    const lines = missing.map(([name, what]) => `  ${name}: ${what}`);
    throw new Error(`The server needs these settings, in .env.local or from its host:\n${lines.join('\n')}`);
  }
  for (const name of ADDRESSES) {
    if (valueOf(name) && !URL.canParse(valueOf(name))) throw new Error(`${name} isn’t an address`);
  }
  for (const [names, loss] of OPTIONAL) {
    const unset = names.filter((name) => !valueOf(name));
    if (unset.length > 0) console.log(`${loss}: ${unset.join(', ')} not set`);
  }
  const addressIn = (name: string) => valueOf(name).replace(/\/+$/, '');
  return {
    project: addressIn('EXPO_PUBLIC_SUPABASE_URL'),
    publicKey: valueOf('EXPO_PUBLIC_SUPABASE_ANON_KEY'),
    origin: addressIn('EXPO_PUBLIC_SERVER_URL'),
    secretKey: valueOf('SUPABASE_SECRET_KEY'),
    databaseUrl: valueOf('DATABASE_URL'),
    mail: allOf({ url: valueOf('MAIL_URL'), from: valueOf('MAIL_FROM') }),
    telephone: allOf({
      account: valueOf('TWILIO_ACCOUNT_SID'),
      secret: valueOf('TWILIO_AUTH_TOKEN'),
      number: valueOf('EXPO_PUBLIC_TEXTING_NUMBER'),
      url: addressIn('TWILIO_URL') || 'https://api.twilio.com',
    }),
    payments: allOf({
      key: valueOf('STRIPE_SECRET_KEY'),
      url: addressIn('STRIPE_URL') || 'https://api.stripe.com',
    }),
    places: allOf({ token: valueOf('MAPBOX_TOKEN') }),
    dictation: allOf({
      url: addressIn('AI_URL'),
      key: valueOf('AI_KEY'),
      model: valueOf('AI_SPEECH_MODEL'),
    }),
    viewingKey: valueOf('VIEWING_KEY') || null,
    legacy: addressIn('EXPO_PUBLIC_BUBBLE_WF_BASE_URL'),
    port: Number(valueOf('PORT')) || 8080,
  };
}

/** These values, or null if one is missing. */
function allOf<Values extends Record<string, string>>(values: Values): Values | null {
  return Object.values(values).every(Boolean) ? values : null;
}
