/*
 * Looks for the tag among the SMS channels that the user can see, and shows its conversations, a
 * refusal or the state of loading. The same check decides whether the header offers a new SMS.
 */
import { useNavigation } from '@react-navigation/native';

import { Screen } from '@/components/screen/Screen';
import { AccessDenied } from '@/components/states/AccessDenied';
import { NotLoaded } from '@/components/states/NotLoaded';
import { ConversationList } from '@/components/texting/ConversationList';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useAppHeader } from '@/contexts/shell/useAppHeader';

/** The texts of one office team. */
export function SmsSectionScreen({ channelTag }: { channelTag: string }) {
  const navigation = useNavigation();
  const { visibleSmsChannels: channels, smsAccessLoading, ...access } = useChatTab();
  // Undefined until the channels are there, which hides the button just as `false` does.
  const isWorked = channels?.some(({ tag }) => tag === channelTag);
  useAppHeader({
    title: `#${channelTag}`,
    back: navigation.goBack,
    action: isWorked
      ? { icon: 'add', accessibilityLabel: 'New SMS', onPress: () => navigation.navigate('SmsCompose') }
      : null,
  });

  if (isWorked) return <ConversationList channelTag={channelTag} />;
  // Refuses only on a known answer: the channels are there without this tag, or access has
  // finished loading and grants no SMS tab.
  if (channels || (!smsAccessLoading && !access.showSmsTab))
    return <AccessDenied feature={`#${channelTag}`} />;
  return (
    <Screen>
      <NotLoaded failed={access.smsChannelsFailed} refresh={access.refreshSmsChannels} />
    </Screen>
  );
}
