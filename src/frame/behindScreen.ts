import { h, onScopeDispose, shallowRef, type Component } from 'vue'
import type { Part } from '@/core/routing'
import { onAwaitedDialog } from '@/kit/dialogs'
import { showRefusal } from '@/kit/messages'

/**
 * Dialogs come right behind their screen, which does not wait for them: what is opened meanwhile opens then. Should
 * they not have come, the next press asks for them again.
 */
export const behindScreen = (load: Part): Component => ({
  name: 'BehindScreen',
  setup() {
    const dialogs = shallowRef<Component>()
    const fetch = async () => {
      dialogs.value ??= (await load()).default
    }
    fetch().catch(() => {})
    onScopeDispose(onAwaitedDialog(() => void fetch().catch(showRefusal)))
    return () => dialogs.value && h(dialogs.value)
  },
})
