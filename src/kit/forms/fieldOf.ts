import { h, type Component } from 'vue'
import FormField from './FormField.vue'

type Texts = InstanceType<typeof FormField>['$props']

/**
 * Gives a control its label, hint and error. What these do not take belongs to the control: `options`, `name`,
 * `autocomplete` … A control that needs more around it stands in the slot of a FormField.
 */
export function fieldOf<Props>(control: new () => { $props: Props }): new () => { $props: Texts & Props }
export function fieldOf<Props, Rest extends unknown[], Result>(
  control: (props: Props, ...rest: Rest) => Result,
): (props: Texts & Props, ...rest: Rest) => Result
export function fieldOf(control: Component): unknown {
  const Field = (attributes: Texts) =>
    h(FormField, attributes, { default: (field: object) => h(control, field) })
  return Object.assign(Field, { inheritAttrs: false })
}
