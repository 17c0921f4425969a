import { t } from '@/i18n'

/** The values of the form for a new metric. A metric belongs to one client, or to all clients of a trainer. */
export interface MetricValues {
  name: string
  unit: string
  newUnit: string
}
export const NO_METRIC: MetricValues = { name: '', unit: 'kg', newUnit: '' }

/** The option for a unit that is not in the list. The user types this unit into `newUnit`. */
export const OTHER_UNIT = 'Otro'
export const UNITS = ['kg', 'cm', '%', 'mm', 'ppm', 'min', 's', 'm', 'km', OTHER_UNIT]

export const unitOf = ({ unit, newUnit }: MetricValues) => (unit === OTHER_UNIT ? newUnit.trim() : unit)
export const checkMetric = ({ name }: MetricValues) => ({
  name: !name.trim() && t('clients.clientside.evolution.NOMETRICNAME'),
})
