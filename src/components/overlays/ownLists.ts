/** Phones need no wrapper: a list on a layer scrolls by itself there. */
export { Fragment as OwnLists } from 'react';
