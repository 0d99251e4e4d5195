/**
 * Wraps the content of a layer. Without it, a list on the layer would take itself for a part of the list from which the
 * layer was opened, and not scroll.
 */
export { VirtualizedListContextResetter as OwnLists } from 'react-native-web/dist/vendor/react-native/VirtualizedList/VirtualizedListContext';
