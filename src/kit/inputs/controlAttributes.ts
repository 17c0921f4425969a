import { computed, useAttrs } from 'vue'

/**
 * For components with `inheritAttrs: false` whose control is inside another element. `outer` contains class and style,
 * for the outermost element. `control` contains all other attributes, such as those for the label, the hint and the
 * error of a field.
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
