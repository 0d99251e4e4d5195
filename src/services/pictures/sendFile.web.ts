import type { FileRequest, FileAnswer } from './uploadFile';

export async function sendFile({ url, uri, headers, onProgress, signal }: FileRequest): Promise<FileAnswer> {
  const blob = await (await fetch(uri)).blob();
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('POST', url);
    Object.entries(headers).forEach(([name, value]) => request.setRequestHeader(name, value));
    request.upload.onprogress = ({ loaded, total }) => total > 0 && onProgress?.(loaded / total);
    request.onload = () => resolve({ status: request.status, body: request.responseText });
    request.onerror = request.onabort = () => reject(new TypeError('Network request failed'));
    signal.addEventListener('abort', () => request.abort());
    request.send(blob);
  });
}
