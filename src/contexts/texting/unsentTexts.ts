import { useIsFocused } from '@react-navigation/native';
import { useEffect, useMemo } from 'react';

import { contactOf, type SmsContact } from '@/api/texting/contacts';
import type { CommunicationLog } from '@/api/texting/logs';
import { newMediaPath, sendSms, SmsNetworkError, SmsSendError, uploadSmsMedia } from '@/api/texting/send';
import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { createStore, useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { showAlert } from '@/services/alert';
import { waitingAlerts } from '@/services/alertQueue';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { queries } from '@/services/data/reads';
import { draftFiles } from '@/services/unsent/drafts';
import { navigationRef } from '@/services/navigation';
import type { LocalMedia } from '@/services/pictures/media';
import { preparePicture } from '@/services/pictures/preparePicture';
import { getCurrentAuthUserId } from '@/services/supabaseData';
import { unsentStorage } from '@/services/unsent/unsentStorage';
import { endsWithSession } from '@/services/waitingQuestions';

import { useAuth } from '../session/AuthProvider';

/** An unsent text that is older than this is dropped: nobody waits for it any more. */
const SHOWN_FOR_MS = 7 * 86_400_000;
/** How long a text waits for an earlier one of the same conversation, whose pictures may hang. */
const PATIENCE_MS = 5_000;

interface UnsentPicture {
  /** The picture's name among the files that outlive a sign-out. */
  file: string;
  path: string;
  mimeType: string;
}

/** A text message that was written on this phone, until the conversation has loaded it from the server. */
export interface UnsentText {
  /** Also tells the server that another try is the same text, so that it goes out only once. */
  id: string;
  writer: AccountId;
  channelTag: string;
  phone: string;
  body: string;
  pictures: UnsentPicture[];
  createdAt: number;
  /**
   * "uncertain" means that nobody knows whether the text has gone out. A "sent" text shows until the conversation has loaded
   * it.
   */
  status: 'sending' | 'sent' | 'failed' | 'uncertain';
  /** Whether a text that is being sent still waits for its pictures or an earlier text. Others can be sent meanwhile. */
  isWaiting?: boolean;
  /** Why the server didn't send it. */
  refusal?: string;
}

const store = createStore<{ texts: UnsentText[] }>({ texts: [] });
let writer: AccountId | null = null;
let phoneStore: ReturnType<typeof unsentStorage<UnsentText>> | null = null;
/** By conversation: resolves when the next text may go out. */
const turns = new Map<string, Promise<unknown>>();
/** The conversations that are on the screen now. */
const shown = new Set<string>();
const conversationOf = ({ channelTag, phone }: Pick<UnsentText, 'channelTag' | 'phone'>) =>
  `${channelTag} ${phone}`;

endsWithSession(() => {
  writer = phoneStore = null;
  store.change({ texts: [] });
});

/** Takes up the texts that this user has left unsent on this phone. Nobody else sees them or can send them. */
async function takeUp(account: AccountId): Promise<void> {
  if (phoneStore?.isOf(account)) return;
  writer = account;
  const own = (phoneStore = unsentStorage<UnsentText>(account, 'text'));
  store.change({ texts: [] });
  const found = await own.readAll();
  if (phoneStore !== own) return;
  const isOver = ({ createdAt, status }: UnsentText) =>
    status === 'sent' || Date.now() - createdAt > SHOWN_FOR_MS;
  const kept = found.map(([, text]) => text);
  kept.filter(isOver).forEach(forget);
  const there = new Set(store.current().texts.map(({ id }) => id));
  const left = kept.filter((text) => !isOver(text) && !there.has(text.id));
  store.change({
    texts: [...left, ...store.current().texts].sort((one, other) => one.createdAt - other.createdAt),
  });
  // The app was closed, or the writer signed out, while these texts were being sent.
  left.filter(({ status }) => status === 'sending').forEach((text) => fail({ ...text, status: 'uncertain' }));
}

function put(text: UnsentText): void {
  const texts = store.current().texts;
  const isThere = texts.some(({ id }) => id === text.id);
  store.change({ texts: isThere ? texts.map((one) => (one.id === text.id ? text : one)) : [...texts, text] });
  if (text.status === 'sent') phoneStore?.drop(text.id);
  else phoneStore?.keep(text.id, text);
}

/**
 * Keeps a text that couldn't be sent, or may not have been. It doesn't go out by itself later, so the writer gets an alert
 * if its conversation isn't on the screen.
 */
function fail(text: UnsentText): void {
  put(text);
  if (shown.has(conversationOf(text))) return;
  const { channelTag, phone } = text;
  const contact = queries.getQueryData<SmsContact | null>(contactOf(phone).name);
  const name = contact?.displayName || formatPhoneNumber(phone);
  const message = `Your text to ${name} is still on this phone. It won't send automatically.`;
  if (waitingAlerts().some((alert) => alert.message === message)) return;
  showAlert(text.status === 'failed' ? 'Text not sent' : 'Text may not have been sent', message, [
    { text: 'Later', style: 'cancel' },
    {
      text: 'Open',
      onPress: () => navigationRef.navigate('SmsThread', { channelTag, phoneNumber: phone }),
    },
  ]);
}

function forget({ id, pictures }: UnsentText): void {
  phoneStore?.drop(id);
  store.change({ texts: store.current().texts.filter((text) => text.id !== id) });
  pictures.forEach(({ file }) => void draftFiles.forget(file).catch(() => {}));
}

function send(text: UnsentText): Promise<boolean> {
  const conversation = conversationOf(text);
  const sending = sendAfter(turns.get(conversation), text);
  const patience = new Promise((done) => setTimeout(done, PATIENCE_MS));
  turns.set(conversation, Promise.race([sending, patience]));
  return sending;
}

async function sendAfter(turn: Promise<unknown> | undefined, unsent: UnsentText): Promise<boolean> {
  const sender = writer;
  const text = { ...unsent, status: 'sending', refusal: undefined, isWaiting: false } as const;
  put({ ...text, isWaiting: true });
  try {
    const mediaUrls = await Promise.all(text.pictures.map(upload));
    await turn;
    if (writer === sender) put(text);
    // If somebody else has signed in meanwhile, the text must not go out in their name.
    if ((await getCurrentAuthUserId()) !== sender) throw new Error('Its writer has signed out');
    await sendAgainIfLost(() =>
      sendSms({
        to: text.phone,
        message: text.body,
        channelTag: text.channelTag,
        idempotencyKey: text.id,
        ...(mediaUrls.length > 0 && { mediaUrls }),
      }),
    );
    if (writer === sender) put({ ...text, status: 'sent' });
    return true;
  } catch (error) {
    console.warn('[SmsThread] Failed to send:', messageOf(error));
    const status = error instanceof SmsNetworkError ? 'uncertain' : 'failed';
    const refusal = error instanceof SmsSendError ? explainError(error, 'It was not sent.') : undefined;
    if (writer === sender) fail({ ...text, status, refusal });
    return false;
  }
}

async function upload({ file, path, mimeType }: UnsentPicture) {
  const uri = await draftFiles.find(file);
  if (!uri) throw new Error('The picture is no longer on this phone');
  return uploadSmsMedia(uri, mimeType, path);
}

/** Takes up the texts that the signed-in user has left unsent, on whatever screen they are. */
export function useLeftTexts(): void {
  const account = useAuth().user?.chatUserId;
  useEffect(() => {
    if (account) void takeUp(account);
  }, [account]);
}

/** The texts of a conversation that wait on this phone, and the way to send more. */
export function useUnsentTexts(
  channelTag: string,
  phone: string,
  loaded: readonly Pick<CommunicationLog, 'idempotencyKey'>[] | undefined,
) {
  const account = useAuth().user?.chatUserId;
  const { texts } = useStore(store);
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused) return;
    const conversation = conversationOf({ channelTag, phone });
    shown.add(conversation);
    return () => void shown.delete(conversation);
  }, [isFocused, channelTag, phone]);
  const unsent = useMemo(
    () =>
      texts.filter(
        (text) => text.writer === account && text.channelTag === channelTag && text.phone === phone,
      ),
    [texts, account, channelTag, phone],
  );
  useEffect(() => {
    const arrived = new Set(loaded?.map(({ idempotencyKey }) => idempotencyKey));
    unsent.filter(({ id, status }) => status !== 'sending' && arrived.has(id)).forEach(forget);
  }, [unsent, loaded]);

  return {
    unsent,
    isSending: unsent.some(({ status, isWaiting }) => status === 'sending' && !isWaiting),
    /** Keeps a text on the phone, so that it isn't lost before it is sent. */
    async write(body: string, picked: readonly LocalMedia[]): Promise<UnsentText> {
      const id = randomUuid();
      const pictures = await Promise.all(
        picked.map((picture, place) => keepPicture(`${id}_${place}`, picture)),
      );
      const text = {
        id,
        writer: account ?? '',
        channelTag,
        phone,
        body,
        pictures,
        createdAt: Date.now(),
        status: 'sending',
      } as const;
      put(text);
      return text;
    },
    send,
  };
}

/** Keeps a picture of a text on the phone. It is made small right away, so that it is quick to send again. */
async function keepPicture(file: string, picked: LocalMedia): Promise<UnsentPicture> {
  const { uri, mimeType } = await preparePicture(picked);
  await draftFiles.keep(file, uri);
  return { file, path: newMediaPath(mimeType), mimeType };
}
