import type { Outside } from '../server/outside/outside';
import { askService, failInside } from './askService';
import type { Settings } from './settings';

/** The app waits for half a minute. */
const LONGEST_MS = 25_000;

/** Has a model write down what was said, at any service that speaks like OpenAI's. */
export function transcriber({ url, key, model }: NonNullable<Settings['dictation']>): Outside['transcribe'] {
  return async ({ content, type }) => {
    const form = new FormData();
    form.set('file', new Blob([new Uint8Array(content)], { type }), `note.${endingOf(type)}`);
    form.set('model', model);
    const { isDone, told } = await askService('The dictation service', `${url}/audio/transcriptions`, {
      method: 'POST',
      headers: { authorization: `Bearer ${key}` },
      body: form,
      longestMs: LONGEST_MS,
    });
    if (!isDone) return failInside('The dictation service refused this. Please type the note.', told);
    return (told as { text: string }).text.trim();
  };
}

/** Such services go by the ending of the file's name: m4a from phones, webm or ogg from browsers. */
function endingOf(type: string): string {
  const kind = type.split(/[/;]/)[1]!;
  return kind === 'mp4' ? 'm4a' : kind;
}
