import { contrastBetween, readableInk, TEXT_CONTRAST } from './ink';
import { DARK_THEME_COLORS, LIGHT_THEME_COLORS } from './tokens';

test.each([
  ['#FFFFFF', '#000', 21],
  ['#777777', '#FFFFFF', 4.48],
  ['#C22026', '#C2202680', 1],
])('%s on %s has a contrast of %d', (ink, ground, contrast) => {
  expect(contrastBetween(ink, ground)).toBeCloseTo(contrast, 1);
});

test.each([
  ['dark', DARK_THEME_COLORS],
  ['light', LIGHT_THEME_COLORS],
])('in %s mode a weak colour becomes one that reads well, and a strong one stays', (_, theme) => {
  const grounds = [theme.background, theme.surface, theme.card, theme.inputBackground];
  for (const color of [theme.textMuted, theme.accent, theme.success, theme.alert, theme.error]) {
    const ink = readableInk(color, grounds, TEXT_CONTRAST);
    for (const ground of grounds) expect(contrastBetween(ink, ground)).toBeGreaterThanOrEqual(TEXT_CONTRAST);
  }
  expect(readableInk(theme.textPrimary, grounds, TEXT_CONTRAST)).toBe(theme.textPrimary);
});
