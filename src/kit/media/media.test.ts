// @vitest-environment happy-dom
import { render, screen } from '@testing-library/vue'
import { expect, it, vi } from 'vitest'
import { exerciseImage, playerOf, videoOf, VideoPlayer } from '.'

it.each([
  ['https://youtu.be/abc-DEF_123', 'https://www.youtube.com/embed/abc-DEF_123?rel=0&autoplay=1'],
  ['https://www.youtube.com/shorts/abc?feature=x', 'https://www.youtube.com/embed/abc?rel=0&autoplay=1'],
  ['https://vimeo.com/123456', 'https://player.vimeo.com/video/123456?autoplay=1'],
  ['https://vimeo.com/123456/ab12cd?share=copy', 'https://player.vimeo.com/video/123456?h=ab12cd&autoplay=1'],
  ['https://youtu.be/"><script>', undefined],
  ['https://example.com/video.mp4', undefined],
  ['https://www.facebook.com/watch?v=123', undefined],
  ['https://www.twitch.tv/moreno', undefined],
  [false as const, undefined],
])('returns the address of the player for %s', (url, player) => {
  const video = videoOf(url)
  expect(video && playerOf(video)).toBe(player)
})

it('shows a video of an unknown site as a link, and nothing if the address is not safe', async () => {
  const { rerender, container } = render(VideoPlayer, { props: { title: 'Squat', url: 'example.com/squat' } })
  expect(screen.getByRole('link').getAttribute('href')).toBe('https://example.com/squat')
  await rerender({ url: 'javascript:alert(1)//example.com' })
  expect(container.querySelector('a, button')).toBeNull()
})

it('shows the first available picture of an exercise, and requests it from the video site only once', async () => {
  const answer = { json: async () => ({ thumbnail_url: 'https://i.vimeocdn.com/1.jpg' }) }
  const fetch = vi.spyOn(globalThis, 'fetch').mockResolvedValue(answer as Response)
  const onVimeo = { url: 'https://vimeo.com/42' }
  expect(exerciseImage(onVimeo)).toBe('/img/picture.png')
  await vi.waitFor(() => expect(exerciseImage(onVimeo)).toBe('https://i.vimeocdn.com/1.jpg'))
  expect(fetch).toHaveBeenCalledTimes(1)
  expect(exerciseImage({ ...onVimeo, thumbnailUrl: '/own.jpg' })).toBe('/own.jpg')
  expect(exerciseImage({ url: false, images: ['on its way'] })).toBe('/img/picture.png')
  expect(exerciseImage({ url: false, images: [] })).toBe('/img/no_video.jpg')
})
