import type { ReactNode } from 'react';

import { tint } from '@/theme/tint';
import { Text } from '@/components/basics/Text';
import { useColor, type ColorValue } from '@/components/basics/useColor';

import { isDeletedText } from './layout';

interface MessageTextProps {
  text: string;
  isEdited: boolean;
  color?: ColorValue;
  /** The color of what isn't the message's own text, such as "(edited)". */
  quiet?: ColorValue;
  mention?: ColorValue;
}

export function MessageText({
  text,
  isEdited,
  color = 'textPrimary',
  quiet = 'textMuted',
  mention = 'primary',
}: MessageTextProps) {
  const isDeleted = isDeletedText(text);
  const ground = tint(useColor(mention), '1F');
  return (
    <>
      {text !== '' && (
        <Text color={isDeleted ? quiet : color} style={isDeleted && { fontStyle: 'italic' }}>
          {renderTextWithMentions(text, mention, ground)}
        </Text>
      )}
      {isEdited && (
        <Text size="caption" color={quiet}>
          (edited)
        </Text>
      )}
    </>
  );
}

/** Makes each "@" stand out with the word after it. */
export function renderTextWithMentions(text: string, color: ColorValue, backgroundColor: string): ReactNode {
  const runs = text.split(/(@\w+)/);
  if (runs.length === 1) return text;
  return runs.map((run, index) =>
    index % 2 === 0 ? (
      run
    ) : (
      <Text key={index} weight="bold" color={color} style={{ backgroundColor }}>
        {run}
      </Text>
    ),
  );
}
