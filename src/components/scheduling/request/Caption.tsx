/*
 * Sets one string in the quiet, semibold caption style.
 */
import { Text } from '@/components/basics/Text';

export const Caption = ({ children }: { children: string }) => (
  <Text size="caption" weight="semiBold" color="textQuiet">
    {children}
  </Text>
);
