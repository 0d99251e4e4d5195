import { json, type Service } from '../backend';

export function legacyService(): Service {
  return async () => json({ message: 'Not built yet' }, 501);
}
