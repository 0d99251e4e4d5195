// Nothing wakes a page that is closed.
export {};
