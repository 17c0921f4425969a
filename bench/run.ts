import { measurePage } from './page'
import { compareLiveQueries } from './liveQueries'

const ms = (time: number) => `${time.toFixed(1)} ms`.padStart(11)

const { ours, theirs } = await compareLiveQueries()
console.log('Live queries          this cache   @tanstack/db')
console.log(`set up 100           ${ms(ours.setUp)}    ${ms(theirs.setUp)}`)
console.log(`follow 300 changes   ${ms(ours.changing)}    ${ms(theirs.changing)}`)

const { script, redraw } = await measurePage()
console.log(`\nCompressed script of the first page      ${script.toFixed(1)} kB (at most 90)`)
console.log(`From a change on the server to its redraw  ${redraw} ms`)
