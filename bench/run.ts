import { measureClientList } from './clientList'
import { compareLiveQueries } from './liveQueries'
import { measurePage } from './page'

const ms = (time: number) => `${time.toFixed(1)} ms`.padStart(11)

const { ours, theirs } = await compareLiveQueries()
console.log('Live queries          this cache   @tanstack/db')
console.log(`set up 100           ${ms(ours.setUp)}    ${ms(theirs.setUp)}`)
console.log(`follow 300 changes   ${ms(ours.changing)}    ${ms(theirs.changing)}`)

const { script, redraw } = await measurePage()
console.log(`\nCompressed script of the first page      ${script.toFixed(1)} kB (at most 90)`)
console.log(`From a change on the server to its redraw  ${redraw} ms`)

const list = await measureClientList()
console.log('\nClient list with 5,000 clients (at most 150 ms to the first page)')
for (const [what, time] of Object.entries(list)) console.log(`${what.padEnd(21)}${ms(time)}`)
