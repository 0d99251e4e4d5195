import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { pickMedia } from '@/services/pictures/pickMedia';
import { waitingAlerts } from '@/services/alertQueue';
import { drafts } from '@/services/unsent/drafts';
import { renderInApp } from '@/testing/render';

import { MessageInput } from './MessageInput';
import type { MessageInputProps } from './types';

jest.mock('@/services/pictures/pickMedia');
jest.mock('@/services/device/keptFiles', () => ({
  keptFiles: () => {
    const files = new Map<string, string>();
    return {
      keep: async (name: string, uri: string) => void files.set(name, `kept ${uri}`),
      find: async (name: string) => files.get(name) ?? null,
      forget: async (name: string) => void files.delete(name),
    };
  },
}));

const MEMBERS = [
  { userId: 'me', name: 'Maya Torres' },
  { userId: 'owen', name: 'Owen Reid', role: 'Paramedic' },
  { userId: 'grace', name: 'Grace Lin' },
];
const onSend = jest.fn();
const draw = (props: Partial<MessageInputProps> = {}) =>
  renderInApp(<MessageInput onSend={onSend} threadMembers={MEMBERS} currentUserId="me" {...props} />);

const field = () => screen.getByLabelText('Message...');
const send = () => fireEvent.press(screen.getByRole('button', { name: 'Send' }));

/** Phones tell the new text first, and then where the caret is. */
function type(text: string, caret = text.length) {
  fireEvent.changeText(field(), text);
  fireEvent(field(), 'selectionChange', { nativeEvent: { selection: { start: caret, end: caret } } });
}

const photo = { uri: 'file:///photo.jpg', name: 'photo.jpg', mimeType: 'image/jpeg' };
async function pickPhoto() {
  jest.mocked(pickMedia).mockResolvedValue([photo]);
  const before = waitingAlerts().length;
  fireEvent.press(screen.getByRole('button', { name: 'Add media' }));
  await waitFor(() => expect(waitingAlerts()).toHaveLength(before + 1));
  const alert = waitingAlerts().at(-1);
  await act(async () => alert!.buttons.find(({ text }) => text === 'Media Gallery')!.onPress!());
  await screen.findByRole('button', { name: 'Remove photo.jpg' });
}

beforeEach(() => onSend.mockClear());

test('a mention begins with the "@", and takes the place of what was typed of the name', async () => {
  await draw();
  type('Ask @');
  expect(screen.getAllByText(/^@/).map(({ props }) => props.children)).toEqual(['@Owen Reid', '@Grace Lin']);
  type('Ask @ow now', 7);
  fireEvent.press(screen.getByText('@Owen Reid'));
  expect(field().props).toMatchObject({ value: 'Ask @Owen Reid  now', selection: { start: 15, end: 15 } });
  type('Ask @Owen Reid now @owe');
  fireEvent.press(screen.getByText('@Owen Reid'));
  send();
  expect(onSend).toHaveBeenCalledWith('Ask @Owen Reid now @Owen Reid', { mentionedUserIds: ['owen'] });

  type('Thanks');
  send();
  expect(onSend).toHaveBeenLastCalledWith('Thanks', {});
});

test.each([
  [2, '', false],
  [3, '', true],
  [3, 'han', true],
  [3, 'x', false],
])('level %s with "@%s" may mention everybody: %s', async (userLevel, typed, isOffered) => {
  await draw({ userLevel });
  type(`@${typed}`);
  expect(screen.queryByText('@channel') !== null).toBe(isOffered);
});

test('what belongs to a message goes with it, and then everything is empty', async () => {
  const onClearReply = jest.fn();
  await draw({
    replyTarget: { id: 'question', senderName: 'Owen Reid', text: 'Where?' },
    onClearReply,
    showNotifyModeratorsToggle: true,
  });
  type('   ');
  send();
  expect(onSend).not.toHaveBeenCalled();

  await pickPhoto();
  fireEvent.press(screen.getByRole('switch', { name: 'Notify Supervisors' }));
  send();
  expect(onSend).toHaveBeenCalledWith('', {
    replyToId: 'question',
    attachments: [{ ...photo, id: expect.any(String) }],
    notifyModerators: true,
  });
  expect(onClearReply).toHaveBeenCalled();
  expect(screen.queryByRole('button', { name: 'Remove photo.jpg' })).toBeNull();
  expect(screen.getByRole('switch')).not.toBeChecked();
});

test('what was begun is there the next time, with its mentions and photos, until it is sent', async () => {
  const first = await draw({ draftKey: 'thread' });
  await act(async () => {});
  type('Call @gr');
  fireEvent.press(screen.getByText('@Grace Lin'));
  await pickPhoto();
  first.unmount();

  const second = await draw({ draftKey: 'thread' });
  await screen.findByRole('button', { name: 'Remove photo.jpg' });
  expect(field().props.value).toBe('Call @Grace Lin ');
  send();
  expect(onSend).toHaveBeenCalledWith('Call @Grace Lin', {
    attachments: [{ ...photo, id: expect.any(String), uri: `kept ${photo.uri}` }],
    mentionedUserIds: ['grace'],
  });
  second.unmount();
  await act(async () => {});
  expect(await drafts.read('thread')).toBeNull();
});
