import { t } from '@/i18n'

/** The values of the form for a new metric, for one client or for all clients. */
export interface MetricValues {
  name: string
  unit: string
  newUnit: string
}
export const NO_METRIC: MetricValues = { name: '', unit: 'kg', newUnit: '' }

/** The user types another unit. */
export const OTHER = 'Otro'
export const UNITS = ['kg', 'cm', '%', 'mm', 'ppm', 'min', 's', 'm', 'km', OTHER]

export const unitOf = ({ unit, newUnit }: MetricValues) => (unit === OTHER ? newUnit.trim() : unit)
export const checkMetric = ({ name }: MetricValues) => ({
  name: !name.trim() && t('clients.clientside.evolution.NOMETRICNAME'),
})
