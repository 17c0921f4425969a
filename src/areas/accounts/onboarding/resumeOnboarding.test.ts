// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive, type Ref } from 'vue'
import { professional } from '@/core/whoAmI'
import { resumeOnboarding } from './resumeOnboarding'

vi.mock('@/core/whoAmI', async () => ({ professional: (await import('vue')).ref() }))
vi.mock('@/frame/integrations', () => ({ updateHBData: vi.fn() }))
const stored = professional as unknown as Ref<{ _id: string; name: string; photo: string }>

it('restores unsaved input after a reload, but no photo that was replaced on another device', async () => {
  const openPage = () => {
    const typed = reactive({ name: '', photo: undefined as string | undefined })
    const page = effectScope()
    page.run(() => resumeOnboarding(typed, () => ({ name: stored.value.name, photo: stored.value.photo })))
    return { typed, page }
  }
  stored.value = { _id: 'eva', name: 'Eva', photo: 'older' }
  const { typed, page } = openPage()
  typed.name = 'Eva María'
  await nextTick()
  page.stop()

  stored.value = { ...stored.value, photo: 'newer' }
  expect(openPage().typed).toEqual({ name: 'Eva María', photo: 'newer' })
})
