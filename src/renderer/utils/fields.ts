/**
 * Tables of what the fields of a record may hold. Records that lie on the disk for years can be damaged, or written by
 * another version: a field that makes no sense is left out, and the others still count.
 */

/** Returns a copy without Vue's reactivity; nothing when the value makes no sense. */
export type Reader<Value> = (value: unknown) => Value | undefined

/** The fields that are kept of a model. */
export type Fields<Model> = { [Name in keyof Model]?: Reader<Model[Name]> }

/** The names of a model's own fields, without its methods and getters. */
export type OwnFields<Model> = {
  [Name in keyof Model]-?: Model[Name] extends (...args: never[]) => unknown
    ? never
    : IsSame<Pick<Model, Name>, Readonly<Pick<Model, Name>>> extends true
      ? never
      : Name
}[keyof Model]

/** Also compares `readonly`, which a check by assignment ignores. */
type IsSame<One, Other> =
  (<Probe>() => Probe extends One ? 1 : 2) extends <Probe>() => Probe extends Other ? 1 : 2 ? true : false

/** What a table reads. Any of the fields can be missing. */
export type Read<Table> = {
  [Name in keyof Table]?: Table[Name] extends Reader<infer Value> ? Value : never
}

export const text: Reader<string> = (value) => (typeof value === 'string' ? value : undefined)

/** `NaN` counts, too: it is the end of a licence that never ends. */
export const number: Reader<number> = (value) => (typeof value === 'number' ? value : undefined)

export const flag: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined)

export const orNull =
  <Value>(reader: Reader<Value>): Reader<Value | null> =>
  (value) =>
    value === null ? null : reader(value)

export const either =
  <One, Other>(one: Reader<One>, other: Reader<Other>): Reader<One | Other> =>
  (value) =>
    one(value) ?? other(value)

export const oneOf =
  <Value extends string>(values: Record<string, Value>): Reader<Value> =>
  (value) =>
    Object.values(values).find((known) => known === value)

export const listOf =
  <Item>(item: Reader<Item>): Reader<Item[]> =>
  (value) =>
    Array.isArray(value) ? value.map(item).filter((each) => each !== undefined) : undefined

/** A record whose field names are not known beforehand. */
export const tableOf =
  <Item>(item: Reader<Item>): Reader<Record<string, Item>> =>
  (value) => {
    if (!isObject(value)) return undefined
    const read = Object.entries(value).map(([name, each]) => [name, item(each)] as const)
    return Object.fromEntries(read.filter(([, each]) => each !== undefined)) as Record<string, Item>
  }

export const recordOf =
  <Table extends object>(fields: Table): Reader<Read<Table>> =>
  (value) =>
    isObject(value) ? readFields(fields, value) : undefined

/** `damaged` is told the names of the fields that are there and make no sense. */
export function readFields<Table extends object>(
  fields: Table,
  source: object,
  damaged?: (name: string) => void,
): Read<Table> {
  const found: Record<string, unknown> = {}
  for (const [name, reader] of Object.entries(fields) as [string, Reader<unknown>][]) {
    const value = (source as Record<string, unknown>)[name]
    const read = reader(value)
    if (read !== undefined) found[name] = read
    else if (value !== undefined && value !== null) damaged?.(name)
  }
  return found as Read<Table>
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
