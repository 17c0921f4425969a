/** Runs all measurements and prints the results with their limits. */
import { measureWeek } from './calendar'
import { measureClientList } from './clientList'
import { measureChanges } from './crowd'
import { compareLiveQueries } from './liveQueries'
import { measurePage } from './page'
import { compareEverydayActions } from './everydayActions'

const ms = (time: number) => `${time.toFixed(1)} ms`.padStart(11)

const { ours, theirs } = await compareLiveQueries()
console.log('Live queries          this cache   @tanstack/db')
console.log(`set up 100           ${ms(ours.setUp)}    ${ms(theirs.setUp)}`)
console.log(`follow 300 changes   ${ms(ours.changing)}    ${ms(theirs.changing)}`)

const { script, redraw, list: first, landing, calendars, home } = await measurePage()
console.log(`\nCompressed script of the first page      ${script.toFixed(1)} kB (at most 90)`)
console.log(`Client list on a slow phone, first visit   ${first.time} ms, ${first.files} files of code`)
console.log(`A trainer's public page on a slow phone     ${landing} ms (at most 2000)`)
console.log(
  `A client's home on a slow phone            ${home.first.time} ms, then ${home.second.time} ms (at most 2000 and 1000)`,
)
for (const { name, first, second } of calendars)
  console.log(`${`${name} on a slow phone`.padEnd(43)}${first} ms, then ${second} ms (at most 2500 and 1200)`)
console.log(`From a change on the server to the page    ${redraw} ms`)

const { home: teamHome, list } = await measureClientList()
console.log(`\nThe trainers' home with 5,000 clients on a slow phone  ${teamHome} ms (at most 2000)`)
console.log('\nClient list with 5,000 clients (at most 150 ms to the first page)')
for (const [what, time] of Object.entries(list)) console.log(`${what.padEnd(21)}${ms(time)}`)

console.log(
  `\nOne change by the owner of a team: time until the response, and processor time of the server\n(with 100 users at most 3 times the processor time of 1 user if nobody sees the change, 10 times if all do)`,
)
for (const people of [1, 100, 300]) {
  console.log(`${people} connected`)
  for (const [seenBy, { answer, work }] of Object.entries(await measureChanges(people)))
    console.log(`  seen by ${seenBy.padEnd(40)}${ms(answer)}${ms(work)}`)
}

console.log(`\nA client's week among 500,000 events  ${ms(measureWeek())}`)

console.log('\nEveryday actions          sample data   5,000 clients')
for (const { name, sample, big } of await compareEverydayActions())
  console.log(`${name.padEnd(24)}${ms(sample)}     ${ms(big)}`)
