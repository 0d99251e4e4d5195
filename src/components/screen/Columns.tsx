import { Children, createContext, isValidElement, useContext, type ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { spacing } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { FRAME_WIDTHS, type FrameWidth } from './frameWidths';

/** The width that a card or a field needs to be read at a glance. */
const MIN_WIDTH = 330;

/** The part of the frame's width that its columns have. For columns in one half of the frame it is 0.5. */
export const FrameShare = createContext(1);

interface ColumnsSettings {
  /** The width of the `Screen` or list around the columns. */
  width?: FrameWidth;
  /** The least width of one column, with text at its usual size. */
  least?: number;
  most?: number;
}

/** How many cards or fields stand side by side: one on an upright phone, and fewer where the text is large. */
export function useColumns({ width = 'wide', least = MIN_WIDTH, most = 3 }: ColumnsSettings = {}): number {
  const window = useWindowDimensions();
  const share = useContext(FrameShare);
  const room = Math.min(window.width, FRAME_WIDTHS[width]) * share - 2 * spacing.md;
  const fitting = Math.floor((room + spacing.md) / (least * Math.max(1, window.fontScale) + spacing.md));
  return Math.min(Math.max(fitting, 1), most);
}

interface ColumnsProps extends ColumnsSettings {
  /** The space between children that stand below each other. */
  gapY?: number;
  children: ReactNode;
}

/**
 * Cards, or the fields of a form, side by side where there is room. Children that can grow are as high as those beside them.
 */
export function Columns({ gapY = spacing.md, children, ...settings }: ColumnsProps) {
  const columns = useColumns(settings);
  const half = spacing.md / 2;
  return (
    <Row wrap align="stretch" style={{ marginHorizontal: -half, rowGap: gapY }}>
      {Children.toArray(children).map((child, index) => (
        <View
          key={isValidElement(child) ? child.key : index}
          style={{ width: `${100 / columns}%`, paddingHorizontal: half }}
        >
          {child}
        </View>
      ))}
    </Row>
  );
}

interface FormColumnsProps {
  /** Editable rows, which stand closer together than fields with a label above them. */
  areRows?: boolean;
  children: ReactNode;
}

/** The fields of one form, in two columns where there is room. */
export function FormColumns({ areRows = false, children }: FormColumnsProps) {
  return (
    <Columns most={2} gapY={areRows ? spacing.sm : spacing.lg}>
      {children}
    </Columns>
  );
}
