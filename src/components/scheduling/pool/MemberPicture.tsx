import { Avatar } from '@/components/basics/Avatar';
import { getInitials } from '@/components/conversation/people';

interface MemberPictureProps {
  name: string | undefined;
  photo?: string;
  size: number;
}

/** The picture or the initials of somebody in a pool. Somebody with a single name gets its first two letters. */
export function MemberPicture({ name = '', photo, size }: MemberPictureProps) {
  return <Avatar name={name} letters={getInitials(name) || '?'} photo={photo} size={size} />;
}
