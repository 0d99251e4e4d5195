import { json, type Service } from '../backend';

export function restService(): Service {
  return async () => json({ message: 'Not built yet' }, 501);
}
