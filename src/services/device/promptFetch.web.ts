// Nothing to do: a browser's own `fetch` needs no timer.
export {};
