let blocks = 0;

/** Keeps the app from reloading by itself, which would lose unsaved work, until the returned function is called. */
export function blockAutoReload(): () => void {
  let holds = true;
  blocks += 1;
  return () => {
    if (holds) blocks -= 1;
    holds = false;
  };
}

export function isAutoReloadBlocked(): boolean {
  return blocks > 0;
}
