import { randomBytes } from 'node:crypto'
import { readdirSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import { request } from 'node:http'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { decode, encode } from '@/both/codec'
import type { FileDocument } from '@/both/contract/core'
import { LIMITS } from '@/both/contract/define'
import type { UploadProgress } from '@/both/uploads'
import { userByEmail } from '../areas/accounts/accounts'
import { now } from '../time/clock'
import { sendMail } from '../mails/outbox'
import { db, transaction } from '../store/store'
import { startTestServer } from '../testing'
import { removeFile, storeFile } from './files'
import { countFor } from '../connection/attempts'
import { issueToken } from '../rights/signIns'

let server: Awaited<ReturnType<typeof startTestServer>>
let token: string

beforeAll(async () => {
  server = await startTestServer()
})
// Signs in again for each test, because one test moves the clock by years, and sign-ins expire.
beforeEach(() => void (token = issueToken(userByEmail('professional@example.com')!._id)))
afterAll(() => server.stop())

const uploads = () => join(server.dataDir, 'assets/app/uploads/uploadedFiles')

const ask = (path: string, options?: RequestInit) => fetch(server.address + path, options)

/** Requests a file as the user who has uploaded it. */
const open = (address: string, headers: HeadersInit = {}) =>
  ask(address, { headers: { authorization: `Bearer ${token}`, ...headers } })
/** Everybody may open files of this type. */
const OPEN = { type: 'logo' }

const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg"/>'

const formOf = (content: BlobPart, name: string, type = '', meta: object = {}) => {
  const form = new FormData()
  form.append('details', encode({ name, meta }))
  form.append('file', new Blob([content], { type }), 'file')
  return form
}

const upload = async (
  collection: string,
  body: BodyInit,
  headers: HeadersInit = { authorization: `Bearer ${token}` },
) => {
  const answer = await ask(`/upload/${collection}`, { method: 'POST', body, headers })
  return { status: answer.status, answer: decode(await answer.text()) as FileDocument & { reason: string } }
}

const linkOf = (file: FileDocument, version = 'original') =>
  `${file._downloadRoute}/${file._collectionName}/${file._id}/${version}/${file._id}.${file.versions[version]?.extension ?? file.extension}`

test('an uploaded picture is stored with its owner, and has an upright thumbnail', async () => {
  const turned = await sharp({ create: { width: 1000, height: 500, channels: 3, background: 'red' } })
    .withMetadata({ orientation: 6 })
    .jpeg()
    .toBuffer()
  const createdAt = new Date(2025, 1, 3)
  const meta = { type: 'chatImage', createdAt }
  const details = { ...meta, anything: 'else' }
  const { answer: file } = await upload(
    'Images',
    formOf(new Uint8Array(turned), 'Año "nuevo" 50%22.final.JPG', 'image/jpeg', details),
  )

  expect(file).toMatchObject({
    name: 'Año "nuevo" 50%22.final.JPG',
    extension: 'jpg',
    extensionWithDot: '.jpg',
  })
  expect(file.meta).toEqual(meta)
  expect(db.Images.findOne(file._id)!.userId).toBe(userByEmail('professional@example.com')!._id)

  const original = await open(linkOf(file))
  expect(original.headers.get('content-type')).toBe('image/jpeg')
  expect(Buffer.from(await original.arrayBuffer()).equals(turned)).toBe(true)
  const thumbnail = await open(linkOf(file, 'thumbnail'))
  expect(thumbnail.headers.get('content-type')).toBe('image/webp')
  expect(await sharp(await thumbnail.arrayBuffer()).metadata()).toMatchObject({ width: 240, height: 480 })
})

test.each([
  ['II', 'image/jpeg'],
  // Some browsers do not know the type of a file.
  ['MM', ''],
])(
  'the location is removed from an uploaded photo with the byte order %s and the type “%s”',
  async (order, type) => {
    const jpeg = await sharp({ create: { width: 9, height: 5, channels: 3, background: 'red' } })
      .jpeg()
      .toBuffer()
    /** Encodes numbers of 2 bytes, and numbers of 4 bytes if they are in a list. */
    const encoded = (...numbers: (number | number[])[]) => {
      const bytes = numbers.flatMap(number => {
        const [value, size] = typeof number === 'number' ? [number, 2] : [number[0]!, 4]
        const littleEndian = Array.from({ length: size }, (_, at) => (value >>> (8 * at)) & 255)
        return order === 'II' ? littleEndian : littleEndian.reverse()
      })
      return Buffer.from(bytes)
    }
    const segment = (...parts: (string | Buffer)[]) => {
      const content = Buffer.concat(parts.map(part => (typeof part === 'string' ? Buffer.from(part) : part)))
      const size = content.length + 2
      return Buffer.concat([Buffer.from([0xff, 0xe1, size >> 8, size & 255]), content])
    }
    const orientation = [0x112, 3, [1], 6, 0]
    const directory = encoded(42, [8], 2, ...orientation, 0x8825, 4, [1], [38], [0])
    const photoWith = (gps: Buffer, xmp: string) => {
      const exif = segment('Exif\0\0', order, directory, gps)
      const text = segment('http://ns.adobe.com/xap/1.0/\0', `<rdf:Description ${xmp} xmp:Rating="5"/>`)
      // The preview behind the photo has its own Exif data.
      return Buffer.concat([jpeg.subarray(0, 2), exif, text, jpeg.subarray(2), exif])
    }
    const stored = async (photo: Buffer) => {
      const { answer } = await upload('Images', formOf(new Uint8Array(photo), 'photo', type))
      return Buffer.from(await (await open(linkOf(answer))).arrayBuffer())
    }

    const latitude = encoded([40], [1], [26], [1], [46], [1])
    const gpsWith = (offset: number) => Buffer.concat([encoded(1, 2, 5, [3], [offset], [0]), latitude])
    const xmp = 'exif:GPSLatitude="40,26.77N"'
    const photo = photoWith(gpsWith(56), xmp)
    expect((await sharp(photo).metadata()).orientation).toBe(6)
    const blank = ' '.repeat(xmp.length)
    expect((await stored(photo)).equals(photoWith(Buffer.alloc(42), blank))).toBe(true)

    // A damaged offset that leads to the picture.
    const damaged = Buffer.concat([Buffer.alloc(18), latitude])
    expect((await stored(photoWith(gpsWith(200), blank))).equals(photoWith(damaged, blank))).toBe(true)
  },
)

test('pictures that browsers cannot show are refused, and other files are accepted', async () => {
  const plain = sharp({ create: { width: 2, height: 2, channels: 3, background: 'red' } })
  const tiff = new Uint8Array(await plain.tiff().toBuffer())
  const cases: [BlobPart, string, string, number][] = [
    [tiff, 'scan.tif', 'image/tiff', 400],
    [tiff, 'renamed.jpg', 'image/jpeg', 400],
    ['no picture', 'photo.heic', '', 400],
    [new Uint8Array(await plain.avif().toBuffer()), 'photo.avif', '', 200],
    [PICTURE, 'logo.svg', 'image/svg+xml', 200],
    [PICTURE, 'drawing.png', 'image/png', 400],
    ['%PDF', 'plan.pdf', 'application/pdf', 200],
  ]
  for (const [content, name, type, status] of cases) {
    expect((await upload('Images', formOf(content, name, type))).status, name).toBe(status)
  }
  expect(readdirSync(uploads()).join()).not.toContain('.part')
})

const MiB = 2 ** 20
test.each([
  ['Images', 10 * MiB, undefined],
  ['Images', 10 * MiB + 1, 'Por favor, sube un archivo de tamaño menor de 10MB'],
  ['Documents', 30 * MiB, undefined],
  ['VoiceNotes', 30 * MiB + 1, 'Por favor, sube un archivo de tamaño menor de 30MB'],
  ['Images', 20 * MiB, 'Por favor, sube un archivo de tamaño menor de 10MB'],
  ['Images', 0, "Can't upload empty file"],
])('uploading %s with %i bytes returns the error: %s', async (collection, size, reason) => {
  const { answer } = await upload(collection, formOf(new Uint8Array(size), 'plan.pdf'))
  expect(answer.reason).toBe(reason)
  if (!reason) expect(answer.size).toBe(size)
})

test('only signed-in users may upload, and invited people may upload their picture', async () => {
  transaction(() => {
    db.Guests.insert({ _id: 'invited' })
    db.Guests.insert({ _id: 'enrolled', enrolledAt: now() })
  })
  const statusFor = async (collection: string, headers: HeadersInit) =>
    (await upload(collection, formOf(PICTURE, 'me.svg'), headers)).status
  expect(await statusFor('Images', {})).toBe(401)
  expect(await statusFor('Images', { authorization: 'Bearer wrong' })).toBe(401)
  expect(await statusFor('Images', { 'x-invitation': 'enrolled' })).toBe(401)
  expect(await statusFor('Documents', { 'x-invitation': 'invited' })).toBe(401)
  const before = db.Images.count()
  for (let n = 0; n < 3; n++) expect(await statusFor('Images', { 'x-invitation': 'invited' })).toBe(200)
  expect(db.Images.count()).toBe(before + 1)
  expect(
    await statusFor('Images', { authorization: `Bearer ${token}`, origin: 'https://elsewhere.example' }),
  ).toBe(403)
})

test('invalid uploads are refused and store nothing', async () => {
  const before = db.Images.count()
  const withoutFile = new FormData()
  withoutFile.append('details', encode({ name: 'a.png', meta: {} }))
  const wrongDetails = formOf('x', 'a.png')
  wrongDetails.set('details', '{')
  const boundary = { authorization: `Bearer ${token}`, 'content-type': 'multipart/form-data; boundary=x' }
  expect((await upload('Images', withoutFile)).status).toBe(400)
  expect((await upload('Images', wrongDetails)).status).toBe(400)
  expect((await upload('Images', 'plain text')).status).toBe(400)
  expect((await upload('Images', '--x\r\n', boundary)).status).toBe(400)
  expect((await upload('Passwords', formOf('x', 'a.png'))).status).toBe(404)
  expect(db.Images.count()).toBe(before)
})

test('a request for a part of a recording gets only this part', async () => {
  const file = await storeFile('VoiceNotes', 'note.wav', Buffer.from('0123456789'), OPEN)
  const stretch = async (range: string) => {
    const answer = await ask(linkOf(file), { headers: { range } })
    return [answer.status, answer.headers.get('content-range'), await answer.text()]
  }
  expect(await stretch('bytes=2-4')).toEqual([206, 'bytes 2-4/10', '234'])
  expect(await stretch('bytes=7-')).toEqual([206, 'bytes 7-9/10', '789'])
  expect(await stretch('bytes=-2')).toEqual([206, 'bytes 8-9/10', '89'])
  expect(await stretch('bytes=10-')).toEqual([416, 'bytes */10', ''])
})

test.each([
  ['page.html', 'text/html', 'application/octet-stream', 'attachment'],
  ['drawing.svg', 'image/svg+xml', 'image/svg+xml', 'attachment'],
  ['notes.txt', 'text/plain+xml', 'text/plain+xml', 'attachment'],
  ['menu.pdf', 'application/pdf', 'application/pdf', 'inline'],
])('%s cannot run as a page of this site', async (name, type, servedType, disposition) => {
  const { answer: file } = await upload('Documents', formOf('<script>1</script>', name, type))
  const { headers } = await open(linkOf(file, 'thumbnail'))
  expect(headers.get('content-type')).toBe(servedType)
  expect(headers.get('content-disposition')).toBe(`${disposition}; filename*=UTF-8''${name}`)
  expect(headers.get('x-content-type-options')).toBe('nosniff')
})

test('downloads a file that would otherwise open in the browser, with the requested name', async () => {
  const file = await storeFile('Documents', 'menu.pdf', Buffer.from('%PDF'), OPEN)
  const { headers } = await ask(`${linkOf(file)}?download=true&name=${encodeURIComponent('Menú "rico".pdf')}`)
  const name = encodeURIComponent('Menú "rico".pdf')
  expect(headers.get('content-disposition')).toBe(`attachment; filename*=UTF-8''${name}`)
})

test('the content of a removed file is only deleted if the transaction succeeds', async () => {
  const file = await storeFile('Images', 'a.txt', Buffer.from('text'), OPEN)
  const failing = () =>
    transaction(() => {
      removeFile('Images', file._id)
      throw new Error('No')
    })
  expect(failing).toThrow('No')
  expect(await (await open(linkOf(file))).text()).toBe('text')
  transaction(() => removeFile('Images', file._id))
  expect((await open(linkOf(file))).status).toBe(404)
})

test('the outbox lists the newest mail first, with complete links', async () => {
  const html = '<p>Hola &amp; adiós</p><a href="/reset/abc?a=1&amp;b=2">Cambiar</a>'
  transaction(() => sendMail({ to: 'ana@example.com', subject: 'First', html: '<p>1</p>' }))
  transaction(() => sendMail({ to: 'ana@example.com', subject: '<b>Second</b>', html }))
  const [second, first] = await (await ask('/outbox.json')).json()
  expect(first.subject).toBe('First')
  expect(second).toMatchObject({
    text: 'Hola & adiós\nCambiar',
    links: [`${server.address}/reset/abc?a=1&b=2`],
  })
  expect(await (await ask('/outbox')).text()).toContain('&lt;b&gt;Second&lt;/b&gt;')
})

test('all texts of a language come in one file, which browsers can cache', async () => {
  const first = await ask('/texts/es.json')
  expect((await first.json()).generalwords).toBeTypeOf('object')
  const headers = { 'if-none-match': first.headers.get('etag')! }
  expect((await ask('/texts/es.json', { headers })).status).toBe(304)
  expect((await ask('/texts/fr.json')).status).toBe(404)
  expect((await ask('/texts/..%2Fes.json')).status).toBe(404)
})

test.each(['/oauth/authorize', '/express/oauth/authorize'])(
  '%s only leads back to pages of the platform',
  async path => {
    const { host } = new URL(server.address)
    const backTo = async (address: string) =>
      (await ask(`${path}?redirect_uri=${encodeURIComponent(address)}`)).status
    expect(await backTo(`http://${host}/perfil-profesional`)).toBe(200)
    for (const address of ['', 'https://elsewhere.example/', `javascript://${host}/%0aalert(1)`])
      expect(await backTo(address), address).toBe(400)
  },
)

test('visitors have a limit for sending forms', async () => {
  const send = () => {
    const query = `redirect_uri=${server.address}&stripe_user[email]=somebody@example.com`
    return ask(`/express/oauth/authorize?${query}`, { method: 'POST', redirect: 'manual' })
  }
  expect((await send()).status).toBe(303)
  const kept = db.CardAccounts.count({})
  countFor('127.0.0.1', 'formSteps', LIMITS.formSteps.atOnce - 1)
  expect(await (await send()).json()).toMatchObject({ code: 'tooManyAttempts' })
  expect(db.CardAccounts.count({})).toBe(kept)
})

test('no address leads to files outside of the page’s folder', async () => {
  expect((await ask('/..%2Fpackage.json')).status).toBe(404)
  expect((await ask('/%2e%2e%2Fserver%2Fmain.ts')).status).toBe(404)
})

test('tests can set the clock and make a method fail', async () => {
  const post = (path: string, body: object) => ask(path, { method: 'POST', body: JSON.stringify(body) })
  expect((await post('/test/clock', { now: '2031-05-06T07:08:09Z' })).status).toBe(204)
  expect(now().toISOString()).toMatch(/^2031-05-06T07:08/)
  expect((await post('/test/clock', { now: 'tomorrow' })).status).toBe(400)
  await post('/test/clock', { now: null })
  const [before, time, after] = [Date.now(), now().getTime(), Date.now()]
  expect(time >= before && time <= after).toBe(true)

  await post('/test/refuse', { method: 'signOut', reason: 'Not today', times: 1 })
  const client = await server.connectAs()
  await expect(client.call('signOut')).rejects.toThrow('Not today')
  await client.call('signOut')
  client.close()
})

test('an interrupted upload can be resumed, but only by the user who began it', async () => {
  const id = 'c0ffee'.padEnd(32, '0')
  const address = `/upload/Documents/${id}`
  const authorization = `Bearer ${token}`
  const content = randomBytes(3_000_000)
  const post = (from: number, body: BodyInit, headers: HeadersInit = { authorization }) =>
    ask(`${address}/${from}`, { method: 'POST', body, headers })
  const arrived = async () =>
    decode(await (await ask(address, { headers: { authorization } })).text()) as UploadProgress

  const whole = new Response(formOf(content, 'plan.pdf', 'application/pdf'))
  const contentType = whole.headers.get('content-type')!
  const body = new Uint8Array(await whole.arrayBuffer())
  const headers = { authorization, 'content-type': contentType, 'content-length': body.length }
  const broken = request(`${server.address}${address}/0`, { method: 'POST', headers }).on('error', () => {})
  broken.write(body.subarray(0, 2_000_000))
  await vi.waitFor(async () => expect((await stat(join(uploads(), `${id}.part`))).size).toBeGreaterThan(1e6))
  broken.destroy()

  const { bytes } = await arrived()
  expect(bytes).toBeGreaterThan(1e6)
  const others = { authorization: `Bearer ${issueToken(userByEmail('client@example.com')!._id)}` }
  const rest = () => formOf(content.subarray(bytes), 'plan.pdf', 'application/pdf')
  expect((await post(bytes!, rest(), others)).ok).toBe(false)
  expect((await post(bytes!, rest())).status).toBe(200)
  const { document } = await arrived()
  expect(document).toMatchObject({ _id: id, size: content.length, extension: 'pdf' })
  expect(Buffer.from(await (await open(linkOf(document!))).arrayBuffer()).equals(content)).toBe(true)
  expect((await post(0, rest(), others)).ok).toBe(false)
})
