import { computed, useAttrs } from 'vue'

/**
 * A field's label, hint and error reach the control that has the focus, through its attributes, while
 * class and style stay on the outermost element. For components with `inheritAttrs: false`.
 */
export const useControlAttributes = () => {
  const attributes = useAttrs()
  const outer = computed(() => ({ class: attributes.class, style: attributes.style as string | undefined }))
  const control = computed(() => {
    const { class: _class, style: _style, ...rest } = attributes
    return rest
  })
  return { outer, control }
}

export const isInvalid = (control: Record<string, unknown>) =>
  ['true', true].includes(control['aria-invalid'] as never)
