import { h, type Component } from 'vue'
import FormField from './FormField.vue'

type Texts = InstanceType<typeof FormField>['$props']

/**
 * Creates a component that shows a control with a label, hint and error. All other props are passed to the control. For
 * a control with more elements around it, use the slot of `FormField` instead.
 *
 *     const TextField = createField(TextInput)
 */
export function createField<Props>(control: new () => { $props: Props }): new () => { $props: Texts & Props }
export function createField<Props, Rest extends unknown[], Result>(
  control: (props: Props, ...rest: Rest) => Result,
): (props: Texts & Props, ...rest: Rest) => Result
export function createField(control: Component): unknown {
  const Field = (attributes: Texts) =>
    h(FormField, attributes, { default: (field: object) => h(control, field) })
  return Object.assign(Field, { inheritAttrs: false })
}
