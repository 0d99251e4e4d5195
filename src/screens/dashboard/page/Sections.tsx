import { useState, type ReactNode } from 'react';
import { View } from 'react-native';

import { Column } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { whileSeen } from '@/lib/whileSeen';

export interface PageSection {
  key: string;
  /** A line parts it from what stands above it. */
  hasLine?: boolean;
  content: ReactNode;
}

/** Parts of the page. Those that have nothing to say take no height and get no line. */
export function Sections({ sections }: { sections: PageSection[] }) {
  const [filled, setFilled] = useState<Record<string, boolean>>({});
  const first = sections.find(({ key }) => filled[key]);
  return (
    <View>
      {sections.map((section) => {
        const { key, content, hasLine } = section;
        const follows = filled[key] && section !== first;
        return (
          <Column key={key} gap="lg" style={follows && { marginTop: 24 }}>
            {follows && hasLine && <Divider inset={0} />}
            <View
              onLayout={whileSeen(({ height }) => {
                const isFilled = height > 0;
                setFilled((known) => (known[key] === isFilled ? known : { ...known, [key]: isFilled }));
              })}
            >
              {content}
            </View>
          </Column>
        );
      })}
    </View>
  );
}
