/** Phones do this by themselves. */
export { Fragment as OwnLists } from 'react';
