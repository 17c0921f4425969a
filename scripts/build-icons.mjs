// Generates the icons that src/kit/icons/names.json lists: those in `font` as masks for CSS classes such as
// `icon-icon-misc-bell`, and those in `files` as images in public/icon/dsl. Run this script after a change of
// names.json, and commit the generated files.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'

const set = createRequire(import.meta.url)('@iconify-json/tabler/icons.json')
const { font, files } = JSON.parse(readFileSync('src/kit/icons/names.json', 'utf8'))

const line = d =>
  `<path fill="none" stroke="currentColor" stroke-linecap="round" stroke-linejoin="round" stroke-width="2" d="${d}"/>`

const struckOut = body =>
  `<mask id="a"><path fill="#fff" d="M0 0h24v24H0z"/><path stroke="#000" stroke-width="6" d="m2 2 20 20"/></mask>` +
  `<g mask="url(#a)">${body}</g>${line('m3 3 18 18')}`

// The logo: a runner with a head and legs.
const logo =
  `<circle cx="17.6" cy="4.2" r="2.4" fill="currentColor"/>` +
  line('M13.2 6.2c-4-.8-7.4.8-7.4 3.6 0 5.2 12 2.6 12 7.7 0 3.2-6.4 5-12.6 1.7').replace(
    'stroke-width="2"',
    'stroke-width="3.2"',
  )

const bodyOf = name => {
  if (name === 'logo') return logo
  const [icon, isStruckOut] = name.split(' ')
  const drawn = set.icons[icon] ?? set.icons[set.aliases?.[icon]?.parent]
  if (!drawn) throw new Error(`The icon set has no "${icon}"`)
  return isStruckOut ? struckOut(drawn.body) : drawn.body
}

const drawing = (name, color) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${bodyOf(name)}</svg>`
    .replaceAll('currentColor', color)
    .replaceAll('stroke-width="2"', 'stroke-width="1.8"')

const asAddress = svg =>
  `data:image/svg+xml,${svg.replaceAll('"', "'").replace(/[%#<>]/g, sign => encodeURIComponent(sign))}`

const mapIcons = (groups, draw) =>
  Object.entries(groups).flatMap(([group, names]) =>
    Object.entries(names).map(([name, icon]) => draw(`${group}-${name}`, icon)),
  )

const rules = mapIcons(
  font,
  (name, icon) => `.icon-icon-${name} {\n  --icon: url("${asAddress(drawing(icon, 'red'))}");\n}\n`,
)
writeFileSync('src/kit/icons/shapes.scss', `// Written by scripts/build-icons.mjs\n${rules.join('')}`)

mkdirSync('public/icon/dsl', { recursive: true })
mapIcons(files, (name, icon) => writeFileSync(`public/icon/dsl/${name}.svg`, `${drawing(icon, '#36414f')}\n`))
