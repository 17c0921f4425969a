import { t } from '@/i18n'

/** What a measure of one's own needs, whoever it is for. */
export interface MetricValues {
  name: string
  unit: string
  newUnit: string
}
export const NO_METRIC: MetricValues = { name: '', unit: 'kg', newUnit: '' }

/** Stands for a unit that is typed by hand. */
export const OTHER = 'Otro'
export const UNITS = ['kg', 'cm', '%', 'mm', 'ppm', 'min', 's', 'm', 'km', OTHER]

export const unitOf = ({ unit, newUnit }: MetricValues) => (unit === OTHER ? newUnit.trim() : unit)
export const checkMetric = ({ name }: MetricValues) => ({
  name: !name.trim() && t('clients.clientside.evolution.NOMETRICNAME'),
})
