/** All that recruiters see hangs together: whatever one of them does may change any of their lists. */
export const TOPIC = 'recruitment';
