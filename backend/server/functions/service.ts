import { json, type Service } from '../backend';

export function functionsService(): Service {
  return async () => json({ message: 'Not built yet' }, 501);
}
