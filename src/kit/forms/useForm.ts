import { computed, nextTick, reactive, ref, shallowRef, toRaw, type Ref } from 'vue'
import { decode, encode } from '@/both/codec'
import { t } from '@/i18n'
import { useAction } from '../actions/useAction'
import { popupTarget } from '../dialogs/stack'
import { confirm } from '../messages/questions'

type Errors<Values> = Partial<Record<keyof Values, string | false>>

interface FormSteps<Values, Result> {
  /** Gives the text to show at each field that is not right. */
  validate?: (values: Values) => Errors<Values>
  save: (values: Values) => Promise<Result> | Result
  /** What to do and to say once the server has agreed. */
  saved?: (result: Result, values: Values) => unknown
  /** Instead of a toast with the reason. */
  failed?: (error: unknown) => void
}

/**
 * What a form holds, apart from the page: a redraw or a refreshed document never changes what is being typed.
 * A dialog fills it once per opening: `@opening="form.fill()"`, and asks before input is lost:
 * `:before-close="form.mayClose"`.
 */
export const useForm = <Values extends object, Result>(
  initialValues: () => Values,
  { validate, save, saved, failed }: FormSteps<Values, Result>,
) => {
  const copy = (values: Values) => decode(encode(values)) as Values
  const values = ref(copy(initialValues())) as Ref<Values>
  const unchanged = ref(encode(values.value))
  const triedToSubmit = ref(false)
  const result = shallowRef<Result>()

  const fill = (filling = initialValues()) => {
    values.value = copy(filling)
    unchanged.value = encode(values.value)
    triedToSubmit.value = false
  }

  const found = computed(() => validate?.(values.value) ?? {})
  const isValid = computed(() => !Object.values(found.value).some(Boolean))
  const errors = computed((): Errors<Values> => (triedToSubmit.value ? found.value : {}))
  const dirty = computed(() => encode(values.value) !== unchanged.value)

  const sending = useAction(async () => {
    const sent = copy(values.value)
    result.value = await save(sent)
    unchanged.value = encode(sent)
  }, failed)

  const showFirstError = async () => {
    await nextTick()
    popupTarget().querySelector<HTMLElement>('[aria-invalid="true"]')?.focus()
  }

  const submit = async () => {
    triedToSubmit.value = true
    if (!isValid.value) return showFirstError()
    if (!(await sending.run())) return
    triedToSubmit.value = false
    await saved?.(result.value as Result, toRaw(values.value))
  }

  const askToDiscard = async () => {
    const answer = await confirm({
      title: t('kit.form.DISCARDTITLE'),
      text: t('kit.form.DISCARDTEXT'),
      confirmLabel: t('kit.form.DISCARD'),
      cancelLabel: t('kit.form.GOON'),
    })
    return answer === 'confirmed'
  }

  /** Until the server has answered, nobody knows whether the input is still needed. */
  const mayClose = () => !sending.busy.value && (!dirty.value || askToDiscard())

  return reactive({
    values,
    errors,
    isValid,
    dirty,
    busy: sending.busy,
    failure: sending.error,
    fill,
    submit,
    mayClose,
  })
}
