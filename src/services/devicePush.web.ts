/** Nobody pushes to a browser. */
export async function registerForPushNotifications(): Promise<string | null> {
  return null;
}
