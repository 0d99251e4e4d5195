/** Text that is HTML already, and isn't escaped. */
export class Markup {
  constructor(readonly text: string) {}
}

type Content = string | Markup | null | false | readonly Content[];

/** HTML with values in it. Special characters in texts are escaped. */
export function html(parts: TemplateStringsArray, ...values: Content[]): Markup {
  return new Markup(parts.reduce((text, part, index) => text + markupOf(values[index - 1]!) + part));
}

function markupOf(value: Content): string {
  if (value instanceof Markup) return value.text;
  if (typeof value === 'string') return value.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
  return value ? value.map(markupOf).join('') : '';
}
