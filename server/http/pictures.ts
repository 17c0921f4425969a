import sharp from 'sharp'
import { refuse } from '../rights/refuse'
import { createFairQueue } from '../work/fairQueue'

export const THUMBNAIL = { extension: 'webp', pixels: 480 }
/** Scaling down a picture is stopped after this time. A normal photo takes much less time. */
const LONGEST = { seconds: 10 }
/** The largest number of pixels that a picture can have. Some phones take photos with 200 million pixels. */
const MOST_POINTS = 201_000_000
/** Scales down one picture at a time, because a small file can need a gigabyte of memory. */
const queue = createFairQueue(1)

// Allows only these formats, whatever type a file claims to have. An uploaded drawing (SVG) could keep a processor busy
// for minutes. `SvgBuffer` only reads the server's own drawings, because uploads are read from files.
const READERS = ['Jpeg', 'Png', 'Webp', 'Nsgif', 'Heif', 'SvgBuffer']
sharp.block({ operation: ['VipsForeignLoad'] })
sharp.unblock({ operation: READERS.map(reader => `VipsForeignLoad${reader}`) })

/** Browsers can show these formats, but they are not scaled down here. The original is used instead. */
const UNSCALED = /^image\/(svg|bmp|x-ms-bmp|x-icon|vnd\.microsoft\.icon)/
export const isScalable = (type: string) => type.startsWith('image/') && !UNSCALED.test(type)

/** Returns a smaller version of the picture. Refuses pictures that browsers could not show. */
export async function scaledDown(path: string, requester: string) {
  const options = { fit: 'inside', withoutEnlargement: true } as const
  try {
    const picture = sharp(path, { failOn: 'none', limitInputPixels: MOST_POINTS })
      .timeout(LONGEST)
      .autoOrient()
    const small = picture.resize(THUMBNAIL.pixels, THUMBNAIL.pixels, options).webp()
    return await queue({ requester }, () => small.toBuffer())
  } catch {
    return refuse('badPicture')
  }
}

export const drawnAsPng = (svg: string, side: number) => sharp(Buffer.from(svg)).resize(side).png().toBuffer()
