const list = (names: string) => names.split(' ')
const ordinalInEnglish = (day: number) => {
  const ending = Math.floor(day / 10) === 1 ? 'th' : (['th', 'st', 'nd', 'rd'][day % 10] ?? 'th')
  return `[${day}${ending}]`
}

/** The date library's words for the two languages, under names of their own. Weeks begin on Monday in both. */
export const SPANISH = {
  name: 'app-es',
  months: list('Enero Febrero Marzo Abril Mayo Junio Julio Agosto Septiembre Octubre Noviembre Diciembre'),
  monthsShort: list('Ene Feb Mar Abr May Jun Jul Ago Sep Oct Nov Dic'),
  weekdays: list('Domingo Lunes Martes Miércoles Jueves Viernes Sábado'),
  weekdaysShort: list('Dom. Lun. Mar. Mier. Jue. Vier. Sab.'),
  weekdaysMin: list('Do Lu Ma Mi Ju Vi Sa'),
  ordinal: (day: number) => `[${day}º]`,
  weekStart: 1,
}
export const ENGLISH = {
  name: 'app-en',
  months: list('January February March April May June July August September October November December'),
  monthsShort: list('Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'),
  weekdays: list('Sunday Monday Tuesday Wednesday Thursday Friday Saturday'),
  weekdaysShort: list('Sun. Mon. Tue. Wed. Thu. Fri. Sat.'),
  weekdaysMin: list('Su Mo Tu We Th Fr Sa'),
  ordinal: ordinalInEnglish,
  weekStart: 1,
}
