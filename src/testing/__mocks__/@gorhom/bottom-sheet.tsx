import { Component, type ComponentType, type ReactNode } from 'react';
import { FlatList, ScrollView } from 'react-native';

interface SheetProps {
  onClose?: () => void;
  footerComponent?: ComponentType;
  children: ReactNode;
}

/** A sheet that opens and closes at once, without an animation. */
export default class BottomSheet extends Component<SheetProps> {
  snapToIndex() {}
  close() {
    this.props.onClose?.();
  }
  override render() {
    const { footerComponent: Footer, children } = this.props;
    return (
      <>
        {children}
        {Footer && <Footer />}
      </>
    );
  }
}

export { FlatList as BottomSheetFlatList, ScrollView as BottomSheetScrollView };
export const BottomSheetFooter = ({ children }: { children: ReactNode }) => children;
export const useBottomSheet = () => ({ close: () => {} });

const at = <Value,>(value: Value) => ({ get: () => value });
export const useBottomSheetInternal = () => ({
  animatedPosition: at(0),
  animatedDetentsState: at({ detents: [0] }),
  animatedLayoutState: at({ footerHeight: 0 }),
});
