const list = (names: string) => names.split(' ')

/** The date library's words for the two languages, under names of their own. Weeks begin on Monday in both. */
export const SPANISH = {
  name: 'app-es',
  months: list('Enero Febrero Marzo Abril Mayo Junio Julio Agosto Septiembre Octubre Noviembre Diciembre'),
  monthsShort: list('Ene Feb Mar Abr May Jun Jul Ago Sep Oct Nov Dic'),
  weekdays: list('Domingo Lunes Martes Miércoles Jueves Viernes Sábado'),
  weekStart: 1,
}
export const ENGLISH = {
  name: 'app-en',
  months: list('January February March April May June July August September October November December'),
  monthsShort: list('Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'),
  weekdays: list('Sunday Monday Tuesday Wednesday Thursday Friday Saturday'),
  weekStart: 1,
}
