/** A position as phones and browsers both report it. */
export interface PositionFix {
  coords: {
    latitude: number;
    longitude: number;
    /** In meters. */
    accuracy: number | null;
  };
  /** When the phone was there, in epoch milliseconds. */
  timestamp: number;
}

type FixHandler = (fix: PositionFix) => Promise<void>;

let handler: FixHandler | null = null;

/**
 * What handles positions in this process. Null while the app itself tracks nobody, as when the system has woken it only to
 * deliver positions.
 */
export function getFixHandler(): FixHandler | null {
  return handler;
}

export function setFixHandler(next: FixHandler | null): void {
  handler = next;
}
