import { json, type Service } from '../backend';

export function storageService(): Service {
  return async () => json({ message: 'Not built yet' }, 501);
}
