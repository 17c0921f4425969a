import sharp from 'sharp'
import { refuse } from '../connection/refuse'
import { turnsFor } from '../work/inTurn'

export const THUMBNAIL = { extension: 'webp', pixels: 480 }
/** A photo takes a fraction of it. */
const LONGEST = { seconds: 10 }
/** Phones take photos of 200 million points. */
const MOST_POINTS = 201_000_000
/** Few bytes can unfold to a gigabyte. */
const inTurn = turnsFor(1)

// What a file says of itself may be wrong: a drawing in place of a photo can hold a processor for minutes. The last one
// is for the drawings of the server's own.
const READERS = ['Jpeg', 'Png', 'Webp', 'Nsgif', 'Heif', 'SvgBuffer']
sharp.block({ operation: ['VipsForeignLoad'] })
sharp.unblock({ operation: READERS.map(reader => `VipsForeignLoad${reader}`) })

/** Browsers draw these as well, but nothing here scales them down: the original serves instead. */
const UNSCALED = /^image\/(svg|bmp|x-ms-bmp|x-icon|vnd\.microsoft\.icon)/
export const isScalable = (type: string) => type.startsWith('image/') && !UNSCALED.test(type)

/** Refuses a picture that a browser could not draw. */
export async function scaledDown(path: string, whose: string) {
  const options = { fit: 'inside', withoutEnlargement: true } as const
  try {
    const picture = sharp(path, { failOn: 'none', limitInputPixels: MOST_POINTS })
      .timeout(LONGEST)
      .autoOrient()
    const small = picture.resize(THUMBNAIL.pixels, THUMBNAIL.pixels, options).webp()
    return await inTurn({ whose }, () => small.toBuffer())
  } catch {
    return refuse('badPicture', 'No podemos mostrar esta imagen. Elige una en JPG, PNG o WebP.')
  }
}

export const drawnAsPng = (svg: string, side: number) => sharp(Buffer.from(svg)).resize(side).png().toBuffer()
