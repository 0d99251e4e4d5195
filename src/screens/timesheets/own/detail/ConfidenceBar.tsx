import { View } from 'react-native';

import { Row } from '@/components/basics/Box';

const HEIGHTS = [4, 6, 8];
const LIT: Partial<Record<string, number>> = { high: 3, med: 2 };

/** How reliable an automatic summary is. Screen readers skip this, since the text beside it says the same. */
export function ConfidenceBar({ level }: { level: string }) {
  return (
    <Row aria-hidden gap={2} align="end">
      {HEIGHTS.map((height, index) => (
        <View
          key={height}
          style={{ width: 3, height, backgroundColor: index < (LIT[level] ?? 1) ? '#4ADE80' : '#232327' }}
        />
      ))}
    </Row>
  );
}
