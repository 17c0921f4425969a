const GREEN = '#8DD99B'
const ORANGE = '#f79740'
const RED = '#e86666'

const effortColor = (effort: number) => {
  if (effort < 5 || effort === 10) return RED
  if (effort === 7 || effort === 8) return GREEN
  return [5, 6, 9].includes(effort) ? ORANGE : undefined
}
const complianceColor = (percent: number) => (percent < 50 ? RED : percent < 75 ? ORANGE : GREEN)

/** The color of an effort from 1 to 10 (type `rpe`), or of a compliance in percent (type `compliance`). */
export const colorCompliance = (number: number | string | null | undefined, type: string) => {
  const value = Number(number ?? NaN)
  if (Number.isNaN(value)) return undefined
  if (type === 'rpe') return effortColor(value)
  return type === 'compliance' ? complianceColor(value) : undefined
}
