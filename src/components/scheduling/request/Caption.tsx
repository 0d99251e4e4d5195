import { Text } from '../../basics/Text';

export const Caption = ({ children }: { children: string }) => (
  <Text size="caption" weight="semiBold" color="textQuiet">
    {children}
  </Text>
);
