import { useEffect, useEffectEvent, useState } from 'react';

import { createFeedPost, uploadFeedImage, type FeedPost } from '@/api/feed/posts';
import { pastShifts } from '@/api/shifts/reads';
import type { Shift } from '@/api/shifts/shift';
import { searchVenues } from '@/api/venues/directory';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { formatDay } from '@/lib/time/days';
import { attempt } from '@/services/attempt';
import { draftPictures, type DraftPicture } from '@/services/pictures/draftPictures';
import { pickForForm } from '@/services/pictures/pickForForm';
import { pickMedia, takeMedia } from '@/services/pictures/pickMedia';
import { readStoredJson, storeJson } from '@/services/storedJson';
import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { ButtonPair } from '../basics/ButtonPair';
import { Icon } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { IconText } from '../basics/IconText';
import { RemovableChip } from '../basics/RemovableChip';
import { Section } from '../basics/SectionTitle';
import { Text } from '../basics/Text';
import { ChipSelect } from '../fields/ChipSelect';
import { FormField } from '../fields/FormField';
import { SearchField } from '../fields/SearchField';
import { useSearch } from '../fields/useSearch';
import { FormFields } from '../forms/FormFields';
import { useSave } from '../forms/useSave';
import { ListRow } from '../lists/ListRow';
import { RowGroup } from '../lists/RowGroup';
import { SheetModal } from '../overlays/SheetModal';
import { Picture } from '../pictures/Picture';
import { Screen } from '../screen/Screen';
import { ScreenHeader } from '../screen/ScreenHeader';
import { EmptyState } from '../states/EmptyState';
import { NotLoaded } from '../states/NotLoaded';

const ASPECT: [number, number] = [4, 5];
const DRAFT_KEY = 'new post';
const VISIBILITY_KEY = '@feed_visibility_pref';
const WEEK_MS = 604_800_000;

interface Place {
  name: string;
  lat?: number | null;
  lng?: number | null;
}

interface Draft {
  photo?: DraftPicture;
  caption: string;
  event?: Pick<Shift, 'eventId' | 'eventName'>;
  place?: Place;
  visibility: FeedPost['visibility'];
}

interface CreatePostModalProps {
  visible: boolean;
  onClose: () => void;
}

/** Posts a photo from the field. */
export function CreatePostModal({ visible, onClose }: CreatePostModalProps) {
  return visible && <NewPost onClose={onClose} />;
}

function NewPost({ onClose }: { onClose: () => void }) {
  const { user } = useAuth();
  const { activeShift } = useShift();
  const [sheet, setSheet] = useState<'event' | 'place' | null>(null);
  const [first] = useState<Draft>({
    caption: '',
    event: activeShift ?? undefined,
    visibility: 'public',
  });
  const [draft, setDraft] = useState(first);
  const change = (changes: Partial<Draft>) => setDraft((held) => ({ ...held, ...changes }));
  const { save, isSending, keptAs, close } = useSave(
    async (id) => {
      const { photo, event, place, caption, visibility } = draft;
      if (!photo) return false;
      if (!user?.chatUserId) throw new Error('Feed is not available right now. Please try again later.');
      const imageUrl = await uploadFeedImage(user.chatUserId, photo, id);
      const tags = { locationName: place?.name, locationLat: place?.lat, locationLng: place?.lng };
      const author = { authorId: user.chatUserId, authorName: user.firstName };
      await createFeedPost(
        { ...author, ...tags, imageUrl, caption, eventId: event?.eventId, visibility },
        id,
      );
      void storeJson(VISIBILITY_KEY, visibility);
    },
    {
      failureTitle: 'Error',
      failureMessage: 'Failed to submit post. Please try again.',
      success: () => [
        'Submitted for Review',
        'Your post has been submitted and will appear in the feed once approved.',
      ],
      entry: [isBegun(draft) ? draft : null, (kept) => setDraft(kept ?? first)],
      draftKey: DRAFT_KEY,
      isNew: true,
      question: {
        title: 'Discard this post?',
        message: 'Your photo and caption have not been sent.',
      },
      then: onClose,
    },
  );
  useLastVisibility((visibility) => setDraft((held) => (isBegun(held) ? held : { ...held, visibility })));

  const pick = (from: typeof pickMedia) =>
    attempt(async () => {
      const photo = await pickForForm({
        from,
        aspect: ASPECT,
        where: 'in the post that you were writing',
        draftKey: keptAs!,
        field: 'photo',
        entered: draft,
      });
      if (photo) change({ photo });
    });

  function removePhoto() {
    draftPictures.forget(draft.photo);
    change({ photo: undefined });
  }

  return (
    <SheetModal visible onRequestClose={() => close(onClose)} backgroundColor="background">
      <Screen
        header={<ScreenHeader title="New Post" onClose={() => close(onClose)} />}
        footer={
          <Button
            label="Submit"
            busy={isSending}
            missing={!draft.photo && 'Choose a photo first.'}
            onPress={() => void save()}
          />
        }
      >
        <FormFields isSaving={isSending}>
          {draft.photo ? (
            <Column>
              <Picture source={draft.photo.uri} label="The chosen photo" aspectRatio={0.8} fit="cover" />
              <Column style={{ position: 'absolute', top: spacing.sm, right: spacing.sm }}>
                <IconButton icon="close" label="Remove photo" background="surface" onPress={removePhoto} />
              </Column>
            </Column>
          ) : (
            <Column center gap="xs" pad="lg" background="surface" border radius="lg">
              <Text size="heading" weight="bold">
                Inside the Perimeter
              </Text>
              <Text align="center" color="textSecondary">
                {
                  'Post a behind-the-scenes look at your shift.\nShare the setups. The crew. The early mornings and long nights.'
                }
              </Text>
            </Column>
          )}
          <ButtonPair>
            <Button
              kind="secondary"
              icon="images-outline"
              label="Gallery"
              onPress={() => void pick(pickMedia)}
            />
            <Button
              kind="secondary"
              icon="camera-outline"
              label="Camera"
              onPress={() => void pick(takeMedia)}
            />
          </ButtonPair>
          <FormField
            label="Caption"
            placeholder="Add a caption (optional)"
            multiline
            maxLength={500}
            value={draft.caption}
            onChangeText={(caption) => change({ caption })}
          />
          <RowGroup>
            <ListRow icon="calendar-outline" title="Tag Event" onPress={() => setSheet('event')} />
            <ListRow icon="location-outline" title="Tag Venue" onPress={() => setSheet('place')} />
          </RowGroup>
          {(draft.event || draft.place) && (
            <Row wrap gap="sm">
              {draft.event && (
                <RemovableChip label={draft.event.eventName} onRemove={() => change({ event: undefined })} />
              )}
              {draft.place && (
                <RemovableChip label={draft.place.name} onRemove={() => change({ place: undefined })} />
              )}
            </Row>
          )}
          <ChipSelect
            label="Who sees it"
            isKept
            options={['public', 'connections']}
            displayLabels={['Everyone', 'Connections']}
            value={draft.visibility}
            onChange={(visibility) => change({ visibility: visibility as Draft['visibility'] })}
          />
          <IconText
            icon="shield-checkmark-outline"
            iconColor={colors.hvBlue}
            size="note"
            color="textSecondary"
          >
            Keep it professional. No patients or medical details. Always follow on-site production rules,
            venue photo policies, and any client or event-specific media restrictions. Photos may be shared on
            Halvoric social media and marketing channels. Your post will be reviewed before it goes live.
          </IconText>
        </FormFields>
        <SheetModal
          visible={sheet === 'event'}
          onRequestClose={() => setSheet(null)}
          backgroundColor="background"
        >
          <EventTags
            chosen={draft.event}
            onClose={() => setSheet(null)}
            onChoose={(event) => {
              change({ event });
              setSheet(null);
            }}
          />
        </SheetModal>
        <SheetModal
          visible={sheet === 'place'}
          onRequestClose={() => setSheet(null)}
          backgroundColor="background"
        >
          <PlaceTags
            onClose={() => setSheet(null)}
            onChoose={(place) => {
              change({ place });
              setSheet(null);
            }}
          />
        </SheetModal>
      </Screen>
    </SheetModal>
  );
}

const isBegun = ({ photo, caption }: Draft) => Boolean(photo || caption.trim());

function useLastVisibility(apply: (visibility: FeedPost['visibility']) => void): void {
  const take = useEffectEvent(apply);
  useEffect(() => {
    void readStoredJson<string>(VISIBILITY_KEY).then((stored) => {
      if (stored === 'public' || stored === 'connections') take(stored);
    });
  }, []);
}

interface EventTagsProps {
  chosen: Draft['event'];
  onClose: () => void;
  onChoose: (event: Shift) => void;
}

function EventTags({ chosen, onClose, onChoose }: EventTagsProps) {
  const { user } = useAuth();
  const { activeShift } = useShift();
  const loaded = useLoaded(user ? pastShifts(user.userId) : null);
  const { data } = loaded;
  const now = useServerNow();
  const recent = (data ?? []).filter(({ shiftId, startDate }) => {
    const age = now - Date.parse(startDate);
    return shiftId !== activeShift?.shiftId && age >= 0 && age <= WEEK_MS;
  });
  const row = (shift: Shift, subtitle?: string) => (
    <ListRow
      key={shift.shiftId}
      icon="calendar-outline"
      title={shift.eventName}
      subtitle={subtitle}
      right={chosen?.eventId === shift.eventId ? <Icon name="checkmark" color="primary" /> : undefined}
      onPress={() => onChoose(shift)}
    />
  );
  return (
    <Screen header={<ScreenHeader title="Tag Event" onClose={onClose} />}>
      {activeShift && (
        <Section title="Current shift">
          <RowGroup>{row(activeShift, activeShift.locationHint ?? undefined)}</RowGroup>
        </Section>
      )}
      {recent.length > 0 && (
        <Section title="Recent shifts">
          <RowGroup>{recent.map((shift) => row(shift, formatDay(shift.startDate, 'Mon, Jan 5')))}</RowGroup>
        </Section>
      )}
      {!data && <NotLoaded {...loaded} />}
      {data && !activeShift && recent.length === 0 && (
        <EmptyState icon="calendar-outline" title="No recent shifts to tag" />
      )}
    </Screen>
  );
}

function PlaceTags({ onClose, onChoose }: { onClose: () => void; onChoose: (place: Place) => void }) {
  const { activeShift } = useShift();
  const [text, setText] = useState('');
  const { rows, isSearching, isNothingFound, hasFailed } = useSearch(text.trim(), searchVenues);
  const here = activeShift?.venueName || activeShift?.eventName;
  return (
    <Screen header={<ScreenHeader title="Tag Venue" onClose={onClose} />}>
      <SearchField placeholder="Search venues..." value={text} onChangeText={setText} busy={isSearching} />
      {!text.trim() && activeShift && here && (
        <Section title="Current venue">
          <RowGroup>
            <ListRow
              icon="location"
              title={here}
              subtitle={activeShift.locationHint ?? undefined}
              onPress={() => onChoose({ name: here, lat: activeShift.latitude, lng: activeShift.longitude })}
            />
          </RowGroup>
        </Section>
      )}
      {isNothingFound && <EmptyState icon="search" title="No venues found" />}
      {hasFailed && <EmptyState icon="cloud-offline-outline" title="The venues didn’t load" />}
      {rows.length > 0 && (
        <Section title="Venue search">
          <RowGroup>
            {rows.map(({ id, name, address, latitude, longitude }) => (
              <ListRow
                key={id}
                icon="location-outline"
                title={name}
                subtitle={address || undefined}
                onPress={() => onChoose({ name, lat: latitude, lng: longitude })}
              />
            ))}
          </RowGroup>
        </Section>
      )}
    </Screen>
  );
}
