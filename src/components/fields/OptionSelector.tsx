import { useRef, useState, type ReactNode, type Ref } from 'react';
import { FlatList, type View } from 'react-native';

import { radii, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { OptionRow } from '../lists/OptionRow';
import { DimmedLayer } from '../overlays/DimmedLayer';
import { Layer } from '../overlays/Layer';
import { SHEET_MAX_WIDTH } from '../overlays/sheetColumn';
import { FieldFrame, type FieldFrameProps } from './FieldFrame';

export interface DropdownOption {
  value: string;
  label: string;
}

export interface OptionSelectorProps extends Omit<FieldFrameProps, 'children' | 'hidesLabel'> {
  options: readonly DropdownOption[];
  placeholder?: string;
  disabled?: boolean;
  /** Shows a small button in place of the field, such as for sorting or filtering the list below it. */
  button?: SmallButtonProps;
  ref?: Ref<View>;
}

interface Choice {
  /** The text in the closed field. Undefined while nothing is chosen. */
  text: string | undefined;
  isChosen: (option: DropdownOption) => boolean;
  /** Returns whether the list closes. */
  onChoose: (option: DropdownOption) => boolean;
  hasSeveral?: boolean;
  /** Shown below the options. */
  footer?: (close: () => void) => ReactNode;
}

const ROWS_IN_SIGHT = 8;

/** A field that opens a list of options. */
export function OptionSelector({
  options,
  placeholder = 'Choose an option...',
  disabled = false,
  button,
  ref,
  text,
  isChosen,
  onChoose,
  hasSeveral,
  footer,
  ...frame
}: OptionSelectorProps & Choice) {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  const shown = text ?? placeholder;
  const list = useRef<FlatList<DropdownOption>>(null);
  const chosen = hasSeveral ? -1 : options.findIndex(isChosen);
  const isPlaced = useRef(false);
  function open() {
    isPlaced.current = false;
    setOpen(true);
  }
  /** Scrolls to the chosen option, so that it can be seen even in a long list. */
  function place() {
    if (isPlaced.current || chosen < ROWS_IN_SIGHT / 2) return;
    isPlaced.current = true;
    list.current?.scrollToIndex({ index: chosen - 1, animated: false });
  }
  const fieldStyle = useFrame(Boolean(frame.error));
  return (
    <FieldFrame {...frame} hidesLabel={button !== undefined}>
      <Touchable
        ref={ref}
        accessibilityLabel={`${frame.label}, ${shown}`}
        accessibilityHint={frame.error ?? undefined}
        aria-expanded={isOpen}
        disabled={disabled}
        disabledOpacity={0.6}
        onPress={open}
        style={!button && fieldStyle}
      >
        {button ? (
          <SmallButton {...button} text={shown} />
        ) : (
          <>
            <Text fill color={text === undefined ? 'textQuiet' : 'textPrimary'}>
              {shown}
            </Text>
            <Icon name="chevron-down" color="textSecondary" />
          </>
        )}
      </Touchable>
      <Layer transparent animationType="fade" visible={isOpen} onRequestClose={close}>
        {/* A tap on anything but an option closes the list. */}
        <DimmedLayer pad="xl" onPress={close}>
          <Column
            background="surface"
            radius="md"
            style={{ width: '100%', maxWidth: SHEET_MAX_WIDTH, maxHeight: hasSeveral ? 480 : 400 }}
          >
            <Text size="heading" weight="semiBold" heading={1} style={{ padding: spacing.md }}>
              {frame.label}
            </Text>
            <FlatList
              ref={list}
              data={options}
              initialNumToRender={chosen + ROWS_IN_SIGHT}
              onContentSizeChange={place}
              onScrollToIndexFailed={() => (isPlaced.current = false)}
              extraData={isChosen}
              keyExtractor={(option) => option.value}
              renderItem={({ item }) => (
                <OptionRow
                  label={item.label}
                  isOneOfMany={hasSeveral}
                  selected={isChosen(item)}
                  onPress={() => onChoose(item) && close()}
                />
              )}
              style={{ flexGrow: 0, flexShrink: 1, maxHeight: 340 }}
            />
            {footer && <Row pad="md">{footer(close)}</Row>}
          </Column>
        </DimmedLayer>
      </Layer>
    </FieldFrame>
  );
}

interface SmallButtonProps {
  icon: IconName;
  /** Hides the chosen option's text, as the screen shows it elsewhere. */
  hidesText?: boolean;
}

const SmallButton = ({ icon, hidesText, text }: SmallButtonProps & { text: string }) => (
  <Row
    gap="xs"
    padX={12}
    background="surface"
    border="inputBorder"
    justify="center"
    style={{ minWidth: 44, minHeight: 44, borderRadius: 99 }}
  >
    <Icon name={icon} size={16} color="textSecondary" />
    {!hidesText && (
      <Text shrink size="label" weight="semiBold">
        {text}
      </Text>
    )}
  </Row>
);

function useFrame(isWrong: boolean) {
  return {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: 48,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderWidth: isWrong ? 2 : 1,
    borderRadius: radii.sm,
    backgroundColor: useColor('inputBackground'),
    borderColor: useColor(isWrong ? 'destructive' : 'inputBorder'),
  } as const;
}
