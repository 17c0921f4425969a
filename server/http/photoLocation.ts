/**
 * Removes the location from JPEG photos. Phones store it in the Exif data, which describes how the photo was taken. The
 * XMP data (XML that editors add), a preview, and the short video that some phones add to a photo can contain it again.
 * The location is overwritten, so the file keeps its length. The picture, its orientation and its date do not change.
 */

const JPEG = Buffer.from('ffd8ff', 'hex')
/** The beginning of Exif data: a marker, the size of everything after the marker (2 bytes), and a name. */
const EXIF = /\xFF\xE1[^]{2}Exif\0\0/g
/** The entries of the GPS directory have tags from 0 to this number. Other directories begin with a higher tag. */
const LAST_GPS_TAG = 31
/** The size of one value in bytes, by the number of its type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
/** XMP elements, XMP attributes and video data with the location. Unprintable characters end the location. */
const LOCATION_TEXT = /<(exif:GPS\w+)>[ -;=-~]*<\/\1>|exif:GPS\w+=(["'])[ -~]*?\2|\xA9xyz[^]{4}[-+][\d.+-]+/g

/**
 * Overwrites the GPS directory and its values with zeros. Never reads or writes outside of `exif`.
 *
 * Exif data consists of directories. A directory begins with the number of its entries (2 bytes). Each entry has 12
 * bytes: a tag (2), the type of its values (2), their number (4), and the values. If the values need more than 4 bytes,
 * the entry contains their position instead.
 */
function clearGpsDirectory(exif: Buffer) {
  const isLittleEndian = exif[0] === 0x49
  const read = (at: number, size: number) => {
    if (at + size > exif.length) return 0
    return isLittleEndian ? exif.readUIntLE(at, size) : exif.readUIntBE(at, size)
  }
  // The entry that contains the position of the GPS directory has the tag 8825, and one value of the type 4.
  const pointer = exif.indexOf(isLittleEndian ? '2588040001000000' : '8825000400000001', 'hex')
  const directory = read(pointer + 8, 4)
  const first = directory + 2
  // In a damaged photo, the position may lead to another directory.
  if (pointer < 0 || read(first, 2) > LAST_GPS_TAG) return
  const end = first + 12 * Math.min(read(directory, 2), LAST_GPS_TAG + 1)
  for (let entry = first; entry < end; entry += 12) {
    const size = (SIZES[read(entry + 2, 2)] ?? 0) * read(entry + 4, 4)
    const value = read(entry + 8, 4)
    if (size > 4) exif.subarray(value, value + size).fill(0)
  }
  exif.subarray(directory, end).fill(0)
}

/** Overwrites the location in the content of a JPEG photo. Returns false for other files, and does not change them. */
export function clearLocation(file: Buffer) {
  if (!file.subarray(0, JPEG.length).equals(JPEG)) return false
  const text = file.toString('latin1')
  let end = 0
  for (const { 0: beginning, index } of text.matchAll(EXIF)) {
    if (index < end) continue
    end = index + 2 + file.readUInt16BE(index + 2)
    clearGpsDirectory(file.subarray(index + beginning.length, end))
  }
  for (const { 0: location, index } of text.matchAll(LOCATION_TEXT))
    file.fill(' ', index, index + location.length)
  return true
}
