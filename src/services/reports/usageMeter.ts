export type EndpointClass = 'storage' | 'rest' | 'realtime' | 'functions' | 'other';

export interface Usage {
  reqBytes: number;
  resBytes: number;
  count: number;
}

const NONE: Usage = { reqBytes: 0, resBytes: 0, count: 0 };

const meter: Record<EndpointClass, Usage> = {
  storage: { ...NONE },
  rest: { ...NONE },
  realtime: { ...NONE },
  functions: { ...NONE },
  other: { ...NONE },
};

export function classifyUrl(url: string): EndpointClass {
  if (url.includes('/storage/v1/')) return 'storage';
  if (url.includes('/rest/v1/')) return 'rest';
  if (url.includes('/realtime/v1/')) return 'realtime';
  if (url.includes('/functions/v1/')) return 'functions';
  return 'other';
}

export function recordRequest(url: string, requestBytes: number, responseBytes: number): void {
  const usage = meter[classifyUrl(url)];
  usage.reqBytes += requestBytes;
  usage.resBytes += responseBytes;
  usage.count += 1;
}

/** A copy, which later requests leave as it is. */
export function snapshotMeter(): Record<EndpointClass, Usage> {
  return structuredClone(meter);
}

export function resetMeter(): void {
  for (const usage of Object.values(meter)) Object.assign(usage, NONE);
}
