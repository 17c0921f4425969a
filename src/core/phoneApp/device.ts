/** An iPhone or an iPad. iPads call themselves Macintosh, but no Macintosh can be touched. */
export const isApple = ({ userAgent, maxTouchPoints } = navigator) =>
  /iPad|iPhone|iPod/.test(userAgent) || (/Macintosh/.test(userAgent) && maxTouchPoints > 1)
