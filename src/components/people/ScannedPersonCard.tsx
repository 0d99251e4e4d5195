import type { ReactNode } from 'react';

import type { ScannedPerson } from '@/api/digitalId';

import { Avatar } from '../basics/Avatar';
import { Card } from '../basics/Card';
import { Text } from '../basics/Text';

interface ScannedPersonCardProps {
  person: ScannedPerson;
  children?: ReactNode;
}

/** The person whose digital ID was scanned, large enough to compare the photo with the face. */
export function ScannedPersonCard({ person: { fullName, photo, role }, children }: ScannedPersonCardProps) {
  return (
    <Card align="center" pad="lg">
      <Avatar name={fullName} photo={photo} size={112} />
      <Text size="headline" weight="bold" align="center" heading={2}>
        {fullName}
      </Text>
      {role && (
        <Text color="textSecondary" align="center">
          {role}
        </Text>
      )}
      {children}
    </Card>
  );
}
