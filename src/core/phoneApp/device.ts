/** Whether this is an iPhone or an iPad. iPads report "Macintosh", but no Mac has a touch screen. */
export const isApple = ({ userAgent, maxTouchPoints } = navigator) =>
  /iPad|iPhone|iPod/.test(userAgent) || (/Macintosh/.test(userAgent) && maxTouchPoints > 1)
