// React Native makes these classes when the first of them is used, and only as long as `fetch` is its own.
const { Request, Response } = globalThis;

/**
 * Hands over an answer as soon as it is there. React Native's own `fetch` does so by a timer, and timers rest while the app
 * is in the background: what the app does next would wait until somebody opens it.
 */
async function promptFetch(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const request: Request & { _bodyInit?: XMLHttpRequestBodyInit } = new Request(input, init);
  const { signal } = request;
  const aborted = () => new DOMException('The request was aborted.', 'AbortError');
  if (signal.aborted) throw aborted();

  const exchange = new XMLHttpRequest();
  await new Promise<void>((resolve, reject) => {
    const abort = () => exchange.abort();
    signal.addEventListener('abort', abort);
    exchange.onloadend = () => signal.removeEventListener('abort', abort);
    exchange.onload = () => resolve();
    exchange.onerror = exchange.ontimeout = () => reject(new TypeError('Network request failed'));
    exchange.onabort = () => reject(aborted());

    exchange.open(request.method, request.url);
    exchange.responseType = 'blob';
    exchange.withCredentials = request.credentials !== 'omit';
    request.headers.forEach((value, name) => exchange.setRequestHeader(name, value));
    exchange.send(request._bodyInit ?? null);
  });
  const answer = {
    // A file on the phone has no status.
    status: exchange.status || 200,
    headers: readHeaders(exchange.getAllResponseHeaders()),
    url: exchange.responseURL,
  };
  return new Response(exchange.response, answer);
}

function readHeaders(lines: string | null): [name: string, value: string][] {
  return [...(lines ?? '').matchAll(/^([\w-]+): (.*)$/gm)].map(([, name, value]) => [name!, value!]);
}

globalThis.fetch = promptFetch;
