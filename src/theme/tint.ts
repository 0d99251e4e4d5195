/** A see-through shade of a color; `opacity` is two hexadecimal digits. */
export function tint(color: string, opacity: string): `#${string}` {
  const digits = color.slice(1);
  const long = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits.slice(0, 6);
  return `#${long}${opacity}`;
}
