import { initialsOf } from '@/lib/text/initials';
import { Avatar } from '@/components/basics/Avatar';

interface MemberPictureProps {
  name: string | undefined;
  photo?: string;
  size: number;
}

/** Of one name alone there are two letters. */
export function MemberPicture({ name = '', photo, size }: MemberPictureProps) {
  const words = name.trim().split(/\s+/);
  const letters = words.length === 1 ? words[0]!.slice(0, 2).toUpperCase() : initialsOf(name);
  return <Avatar name={name} letters={letters || '?'} photo={photo} size={size} />;
}
