import { LinearGradient } from 'expo-linear-gradient';
import { useEffect } from 'react';

import { Avatar } from '@/components/basics/Avatar';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { QrCode } from '@/components/codes/QrCode';
import { RowContent } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { useResponsive } from '@/components/screen/useResponsive';
import { useAuth } from '@/contexts/session/AuthProvider';
import { generateQRData, manualIdOf } from '@/lib/digitalId';
import { colors, radii, spacing } from '@/theme/tokens';

import { DivisionPill } from './DivisionPill';

const USES: { icon: IconName; title: string; subtitle: string }[] = [
  {
    icon: 'location',
    title: 'Shift Check-In',
    subtitle: 'Present your QR code to supervisors or scan stations to check in at your assigned shifts.',
  },
  {
    icon: 'people',
    title: 'Connect with Colleagues',
    subtitle:
      "Scan another provider's ID to send a connection request. Once accepted, you can message each other directly.",
  },
  {
    icon: 'key',
    title: 'Secure Authorization',
    subtitle:
      'Use your digital ID to authorize equipment access, certifications verification, and other secure functions.',
  },
  {
    icon: 'shield-checkmark',
    title: 'Customer Verification',
    subtitle:
      'Customers can scan your ID to confirm your identity and create a digital record of service times.',
  },
];

interface IDCardProps {
  /** The name of the phone's kind of biometrics, such as "Fingerprint". */
  guard: string;
  onScan: () => void;
}

export function IDCard({ guard, onScan }: IDCardProps) {
  const { isTablet, isLandscape } = useResponsive();
  const hasTwoColumns = isTablet && isLandscape;
  const scan = <Button kind="secondary" icon="scan" label="Scan Someone's ID" onPress={onScan} />;
  const details = (
    <>
      <Code isBesideOwner={hasTwoColumns} />
      {!hasTwoColumns && scan}
      <RowGroup title="How to Use Your Digital ID">
        {USES.map((use) => (
          <RowContent key={use.title} {...use} iconColor={colors.hvRed} />
        ))}
      </RowGroup>
      <Row gap="sm" align="start" pad="sm">
        <Icon name="lock-closed" size={16} color="iconSecondary" />
        <Text fill size="note" color="textSecondary">
          {`Your digital ID is encrypted and protected by ${guard}. Direct messaging is only available with providers you've connected with in person.`}
        </Text>
      </Row>
    </>
  );
  if (!hasTwoColumns) {
    return (
      <Column gap="md" maxWidth={560}>
        <Owner />
        {details}
      </Column>
    );
  }
  return (
    <Row gap="lg" align="start">
      <Column fill gap="md">
        <Owner />
        {scan}
      </Column>
      <Column fill gap="md" style={{ maxWidth: 560 }}>
        {details}
      </Column>
    </Row>
  );
}

function Owner() {
  const { user, userProfile, refreshProfile } = useAuth();
  // The user's role may have changed since the app started, and the card must show the current one.
  useEffect(() => void refreshProfile(), [refreshProfile]);
  const name =
    (userProfile && `${userProfile.firstName} ${userProfile.lastName}`.trim()) ||
    user?.firstName ||
    'Loading...';
  const white = colors.white;
  return (
    <LinearGradient
      colors={[colors.hvRed, '#8E171C']}
      style={{ borderRadius: radii.lg, padding: spacing.md, alignItems: 'center', gap: spacing.xs }}
    >
      <Column background={white} style={{ borderRadius: 99, padding: 3 }}>
        <Column background="surface" style={{ borderRadius: 99 }}>
          <Avatar name={name} photo={userProfile?.profilePhoto} size={72} />
        </Column>
      </Column>
      <Text size="headline" weight="bold" color={white} align="center" heading={2}>
        {name}
      </Text>
      {userProfile?.role ? (
        <Text color={white} align="center">
          {userProfile.role}
        </Text>
      ) : null}
      {userProfile?.homeDivision ? <DivisionPill division={userProfile.homeDivision} color={white} /> : null}
    </LinearGradient>
  );
}

const MAX_CODE = 360;

function Code({ isBesideOwner }: { isBesideOwner: boolean }) {
  const userId = useAuth().user?.userId ?? '';
  const { width } = useResponsive();
  const size = isBesideOwner ? Math.min(width * 0.35, 300) : Math.min(width - 80, MAX_CODE);
  return (
    <Column align="center" gap="sm" background={colors.white} radius="lg" pad="md">
      <QrCode
        text={generateQRData(userId)}
        size={size}
        label="The QR code of your Digital ID"
        logoSize={isBesideOwner ? 36 : 48}
      />
      <Text size="label" color="#3C3C43" align="center">
        Present this code to check in or connect
      </Text>
      <Row gap="sm">
        <Text size="label" weight="semiBold" color="#3C3C43">
          ID
        </Text>
        <Text
          selectable
          size="title"
          weight="bold"
          color="#000000"
          style={{ fontFamily: 'monospace', letterSpacing: 2 }}
        >
          {manualIdOf(userId) || '--------'}
        </Text>
      </Row>
    </Column>
  );
}
