/** @jest-environment jsdom */
import './spaceBar.web';

test.each([
  ['<button></button>', false],
  ['<input>', true],
  ['<textarea></textarea>', true],
  ['<div contenteditable tabindex="0"></div>', true],
])('"/" on %s reaches the browser: %s', (html, reaches) => {
  document.body.innerHTML = html;
  const press = new KeyboardEvent('keydown', { key: '/', bubbles: true, cancelable: true });
  expect(document.body.firstElementChild!.dispatchEvent(press)).toBe(reaches);
});
