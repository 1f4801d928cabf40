const secret = /^(headers|cookies?|set-cookie|authorization|.*token)$/i

/**
 * A copy fit for logs and error records: requests and answers lose their headers, everything loses its tokens and
 * raw bytes, which may be a licence.
 */
export function withoutSecrets<Value>(value: Value): Value {
  const text = JSON.stringify(value, (name, part: unknown) =>
    secret.test(name) || ArrayBuffer.isView(part) ? undefined : part,
  ) as string | undefined
  return text === undefined ? value : (JSON.parse(text) as Value)
}
