import { LOCAL_BACKEND_URL } from '@sentrova/api';

type Tell = (event: string, details: unknown[]) => void;

/** Sends React Native's requests. Those to the local back end's usual address go to `backend` instead. */
export function createNetwork(backend: string, tell: Tell) {
  const contents = new Map<string, string>();

  async function send(id: number, url: string, request: RequestInit): Promise<void> {
    const answer = await fetch(url.replace(LOCAL_BACKEND_URL, backend), request);
    const blobId = `answer ${id}`;
    contents.set(blobId, await answer.text());
    tell('didReceiveNetworkResponse', [id, answer.status, Object.fromEntries(answer.headers), url]);
    tell('didReceiveNetworkData', [id, { blobId, offset: 0, size: contents.get(blobId)!.length }]);
  }

  return {
    Networking: {
      sendRequest(
        method: string,
        url: string,
        id: number,
        headers: [string, string][],
        body: { string?: string },
      ) {
        send(id, url, { method, headers, body: body.string }).then(
          () => tell('didCompleteNetworkResponse', [id, null]),
          (error) => tell('didCompleteNetworkResponse', [id, String(error)]),
        );
      },
    },
    FileReaderModule: { readAsText: async ({ blobId }: { blobId: string }) => contents.get(blobId) },
  };
}
