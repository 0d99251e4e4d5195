/** Whether the page runs in Safari, or in another browser that is built on it, such as all on iPhones. */
export const isAppleBrowser = (): boolean => navigator.vendor.startsWith('Apple');
