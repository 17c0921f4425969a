/** Splits a full name after the first word. A missing surname is stored as one space. */
export const splitFullName = (fullName: string) => {
  const [name = '', ...rest] = fullName.split(' ')
  if (!rest.length) return { name, surname: ' ' }
  return { name, surname: rest[0] ? rest.join(' ') : '' }
}
