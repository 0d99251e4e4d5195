import { useState } from 'react';

import { uploadProfilePhoto } from '@/api/userProfile';
import { Avatar } from '@/components/basics/Avatar';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useSending } from '@/components/forms/useSending';
import { useAuth } from '@/contexts/session/AuthProvider';
import { pickMedia } from '@/services/pictures/pickMedia';

/** The user's name and job, with the photo that colleagues see. */
export function ProfileHeader() {
  const { userProfile: profile, refreshProfile } = useAuth();
  const { isSending, run } = useSending();
  /** The photo that the user has just picked. It shows at once, and stays when the server has it too. */
  const [picked, setPicked] = useState<string | null>(null);
  const work = [profile?.homeDivision, profile?.role].filter(Boolean).join(' • ');
  const name = profile ? `${profile.firstName} ${profile.lastName}`.trim() : 'Loading...';

  async function changePhoto() {
    const [photo] = await pickMedia({
      isSquare: true,
      reason: 'Please allow access to your photo library to update your profile photo.',
    });
    if (!photo) return;
    const before = picked;
    setPicked(photo.uri);
    const isSaved = await run(() => uploadProfilePhoto(photo.uri), {
      failureTitle: 'Upload Failed',
      failureMessage: 'Could not save your photo. Please try again.',
    });
    if (!isSaved) setPicked(before);
    // The profile is read again even after a failure: the photo may have arrived, and only the answer got lost.
    void refreshProfile();
  }

  return (
    <Column align="center" gap="sm">
      <Touchable disabled={isSending} disabledOpacity={1} onPress={() => void changePhoto()}>
        <Column align="center" gap="sm">
          <Avatar
            name={name}
            letters={profile ? initialsOf(profile) : ''}
            photo={picked ?? profile?.profilePhoto}
            size={100}
          />
          <Text size="label" weight="semiBold" color="accent">
            {isSending ? 'Uploading…' : 'Upload Photo'}
          </Text>
        </Column>
      </Touchable>
      <Text size="title" weight="bold" align="center" heading={2}>
        {name}
      </Text>
      {work && (
        <Text color="textSecondary" align="center">
          {work}
        </Text>
      )}
    </Column>
  );
}

const initialsOf = ({ firstName, lastName }: { firstName: string; lastName: string }) =>
  [firstName, lastName]
    .map((name) => [...name][0] ?? '')
    .join('')
    .toUpperCase();
