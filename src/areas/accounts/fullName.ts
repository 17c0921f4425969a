/** The first word is the name; a surname left out is kept as one blank. */
export const splitFullName = (fullName: string) => {
  const [name = '', ...rest] = fullName.split(' ')
  if (!rest.length) return { name, surname: ' ' }
  return { name, surname: rest[0] ? rest.join(' ') : '' }
}
