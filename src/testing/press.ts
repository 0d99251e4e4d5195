import { fireEvent, screen } from '@testing-library/react-native';

type Name = string | RegExp;

/** Presses a button that is already there. */
export const press = (name: Name) => fireEvent.press(screen.getByRole('button', { name }));

/** Presses a button as soon as it takes a press. */
export const pressOnceThere = async (name: Name) =>
  fireEvent.press(await screen.findByRole('button', { name, disabled: false }));
