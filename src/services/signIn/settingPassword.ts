let isRunning = false;

export const isSettingPassword = () => isRunning;

/** Until the work is done, its session must stay the phone's only one: the answer brings it back. */
export async function whileSettingPassword(work: () => Promise<void>): Promise<void> {
  isRunning = true;
  try {
    await work();
  } finally {
    isRunning = false;
  }
}
