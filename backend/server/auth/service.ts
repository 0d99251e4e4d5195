import { json, type Service } from '../backend';

export function authService(): Service {
  return async () => json({ message: 'Not built yet' }, 501);
}
