import { escape } from '../typography'

/** Markup whose inserted texts are escaped; lists are joined, and other markup goes in as it is. */
export class Markup {
  constructor(readonly text: string) {}
}

export function markup(
  parts: TemplateStringsArray,
  ...values: (string | number | Markup | Markup[])[]
): Markup {
  const inserted = (value: (typeof values)[number] = ''): string => {
    if (Array.isArray(value)) return value.map((each) => each.text).join('')
    return value instanceof Markup ? value.text : escape(String(value))
  }
  return new Markup(parts.map((part, index) => part + inserted(values[index])).join(''))
}
