import { describe, expect, it } from 'vitest'
import { vimeo_parser, youtube_parser } from './videoAddress'

describe('video addresses', () => {
  it.each([
    ['https://www.youtube.com/watch?v=abc_1&list=PL9&index=2', 'abc_1'],
    ['https://www.youtube.com/watch?list=PL9&v=abc', 'abc'],
    ['https://www.youtube.com/embed/abc?rel=0', 'abc'],
    ['https://www.youtube.com/shorts/abc', 'abc'],
    ['https://youtu.be/abc?t=30', 'abc'],
    ['https://www.youtube.com/watch?v=', ''],
    ['https://example.com/v/one/u/2/three', 'three'],
    ['https://vimeo.com/123', 'err'],
    [undefined, 'err'],
  ])('returns the YouTube id of %s', (url, id) => expect(youtube_parser(url)).toBe(id))

  it.each([
    ['https://vimeo.com/123456/a1b2', '123456'],
    ['https://vimeo.com/channels/staff/99', '99'],
    ['https://vimeo.com/groups/fit/videos/77', '77'],
    ['https://vimeo.com/channels/staff-picks/99', 'err'],
    ['https://player.vimeo.com/video/123', 'err'],
  ])('returns the Vimeo id of %s', (url, id) => expect(vimeo_parser(url)).toBe(id))
})
