/*
 * Checks which answers of the sign-on service count as a valid session, and how XML becomes the
 * objects that the parser reads. Each table row feeds a status and a body to a stubbed `fetch`;
 * `authenticateImpl` then resolves with `true` or rejects with an error chosen by status and
 * refusal code. The last test calls the converter directly.
 */
import { expect, test, vi } from 'vitest'
import { expectLines } from '@/testing/expected-lines'
import { QuorixTranslator } from './QuorixTranslator'
import { XmlObjectConverter } from './XmlObjectConverter'

const drelm = (content: string) =>
  `<DrelmResponse xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:noNamespaceSchemaLocation="drelm.xsd">${content}</DrelmResponse>`
const idents = (...attributes: string[]) =>
  `<identifiers>${attributes.map((each) => `<ident ${each}/>`).join('')}</identifiers>`
const refusal = (code: string) => drelm(`<error><code>${code}</code><message>Non</message></error>`)

const client = new QuorixTranslator({ URL: 'https://sso.example/identity', SERVICE: 'S' })
const noProof = { type: 'INTERNAL', details: { message: 'error parsing response' } }

// Code 1000 becomes 1 with status 403 but stays '1000' with 401, because the map of refusals is
// consulted for 403 alone. An empty `value` still proves the sign-on; a missing one does not.
test.each([
  ['a proof', 200, drelm(idents('name="x" value="1"', 'name="sau" value="1"')), undefined],
  ['a proof without a value', 200, drelm(idents('name="sau" value=""')), undefined],
  ['a name alone', 200, drelm(idents('name="sau"')), noProof],
  [
    'a proof in the second place',
    200,
    drelm(idents('name="x" value="1"') + idents('name="sau" value="1"')),
    noProof,
  ],
  ['a page', 200, '<html><br></html>', noProof],
  ['a wrong password', 403, refusal('1000'), { details: { code: 1, httpStatus: 403, message: 'Non' } }],
  ['a blocked account', 403, refusal('221'), { details: { code: 2, httpStatus: 403 } }],
  [
    'another status',
    401,
    refusal('1000'),
    { type: 'AUTHENTICATION', details: { code: '1000', httpStatus: 401 } },
  ],
  ['a broken service', 500, 'Oops', { type: 'AUTHENTICATION', details: { code: '', message: 'Oops' } }],
  ['no network', 0, '', { type: 'NETWORK', details: { code: 600 } }],
])('%s decides on the sign-on', async (_name, status, body, error) => {
  // Status 0 stands for no answer at all: `Response` accepts no such status, so the call rejects
  // instead.
  const answer = async () =>
    status ? new Response(body, { status }) : Promise.reject(new TypeError('failed'))
  vi.stubGlobal('fetch', answer)
  if (error) expectLines('QuorixTranslator')
  const outcome = await client.authenticateImpl().catch((reason: unknown) => reason)
  if (error) expect(outcome).toMatchObject(error)
  else expect(outcome).toBe(true)
})

test('XML becomes objects that can be read by name', () => {
  const converter = new XmlObjectConverter()
  const { a } = converter.xml_str2json(
    '<a><b k="1">x</b><b/><c>y<![CDATA[<z>]]></c><n:d xmlns:n="urn:n">1</n:d></a>',
  ) as { a: Record<string, unknown> }
  // `__cnt` adds up child nodes, attributes and a prefix: `n:d` has one text, one `xmlns:n` and
  // one prefix, hence 3.
  expect(a).toMatchObject({
    __cnt: 4,
    b: [{ __cnt: 2, _k: '1', __text: 'x' }, { __cnt: 0 }],
    c_asArray: [{ __text: 'y', __cdata: '<z>' }],
    d: { __cnt: 3, '_xmlns:n': 'urn:n', __prefix: 'n', __text: '1' },
  })
  // With several children both names hold the same array, not a copy.
  expect(a['b']).toBe(a['b_asArray'])
  expect(String(a['c'])).toBe('y<z>')
  expect(converter.xml_str2json('<a>')).toBeNull()
})
