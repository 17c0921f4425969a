const SECONDS = [0, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60, 90]
const MINUTES = [2, 3, 4, 5]

/** The options for the length of a rest. The values are in seconds. */
export const REST_OPTIONS = [
  ...SECONDS.map(seconds => ({ value: String(seconds), label: `${seconds} sec` })),
  ...MINUTES.map(minutes => ({ value: String(minutes * 60), label: `${minutes} min` })),
]
