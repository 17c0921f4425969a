/**
 * Removes the location from uploaded JPEG photos. Phones store it in the GPS directory of the Exif data. The XMP data, a
 * preview, and the short video that some phones add to a photo can contain it again. The location is overwritten, so the
 * file keeps its length. The picture, its orientation and its date do not change.
 */
import { readFile, writeFile } from 'node:fs/promises'

const JPEG = Buffer.from('ffd8', 'hex')
const EXIF = 'Exif\0\0'
const EXIF_MARKER = 0xffe1
const LAST_GPS_TAG = 31
/** The size of one value in bytes, by the number of its type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
/** XMP elements, XMP attributes and video data with the location. Unprintable characters end the location. */
const LOCATION_TEXT =
  /<(exif:GPS\w+)>[ -;=-~]*<\/\1>|exif:GPS\w+=(?:"[ !#-~]*"|'[ -&(-~]*')|\xA9xyz[^]{4}[-+][\d.+-]+/g

/** Overwrites the GPS directory and its values with zeros. Never reads or writes outside of `exif`. */
function clearGpsDirectory(exif: Buffer) {
  const isLittleEndian = exif[0] === 0x49
  const read = (at: number, size: number) => {
    if (at + size > exif.length) return 0
    return isLittleEndian ? exif.readUIntLE(at, size) : exif.readUIntBE(at, size)
  }
  const pointer = exif.indexOf(isLittleEndian ? '2588040001000000' : '8825000400000001', 'hex')
  const directory = read(pointer + 8, 4)
  const first = directory + 2
  if (pointer < 0 || read(first, 2) > LAST_GPS_TAG) return
  const end = first + 12 * Math.min(read(directory, 2), LAST_GPS_TAG + 1)
  for (let entry = first; entry < end; entry += 12) {
    const size = (SIZES[read(entry + 2, 2)] ?? 0) * read(entry + 4, 4)
    const value = read(entry + 8, 4)
    if (size > 4) exif.subarray(value, value + size).fill(0)
  }
  exif.subarray(directory, end).fill(0)
}

export async function removeLocation(path: string) {
  const file = await readFile(path)
  if (!file.subarray(0, 2).equals(JPEG)) return
  // A marker and the size stand before the Exif data of the photo, and before that of its preview.
  for (let at = 4; (at = file.indexOf(EXIF, at)) > 0;) {
    const begin = at + EXIF.length
    const end = at + file.readUInt16BE(at - 2) - 2
    const isExif = file.readUInt16BE(at - 4) === EXIF_MARKER && end > begin
    if (isExif) clearGpsDirectory(file.subarray(begin, end))
    at = isExif ? end : begin
  }
  for (const { 0: text, index } of file.toString('latin1').matchAll(LOCATION_TEXT))
    file.fill(' ', index, index + text.length)
  await writeFile(path, file, { flag: 'r+' })
}
