import { Component, type ReactNode } from 'react';
import { FlatList, ScrollView } from 'react-native';

interface SheetProps {
  onClose?: () => void;
  children: ReactNode;
}

/** A sheet that is at once where it is sent. */
export default class BottomSheet extends Component<SheetProps> {
  snapToIndex() {}
  close() {
    this.props.onClose?.();
  }
  override render() {
    return this.props.children;
  }
}

export { FlatList as BottomSheetFlatList, ScrollView as BottomSheetScrollView };
export const useBottomSheet = () => ({ close: () => {} });
