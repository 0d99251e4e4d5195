import { Refusal } from '../../server/requests';

/** The service answers 400 to whatever it refuses; clients find the status that it means in the body. */
export function refuse(statusCode: number, code: string, error: string, message: string): Refusal {
  return new Refusal(400, { statusCode: String(statusCode), code, error, message });
}

export const noBucket = () => refuse(404, 'NoSuchBucket', 'Bucket not found', 'Bucket not found');
export const noObject = () => refuse(404, 'NoSuchKey', 'not_found', 'Object not found');
export const duplicate = () => refuse(409, 'KeyAlreadyExists', 'Duplicate', 'The resource already exists');
export const invalid = (message: string) => refuse(400, 'InvalidRequest', 'invalid_request', message);
export const unauthorized = (message: string) => refuse(403, 'AccessDenied', 'Unauthorized', message);
