import { h, onScopeDispose, shallowRef, type Component } from 'vue'
import { whenIdle } from '@/core/helpers/idle'
import type { LazyComponent } from '@/core/routing'
import { onAwaitedDialog } from '@/kit/dialogs'
import { showError } from '@/kit/messages'

/**
 * Loads the dialogs of a screen once the screen is drawn. If the user opens a dialog too early, the dialog appears when
 * its code has arrived. If loading has failed, opening a dialog tries again.
 */
export const lazyDialogs = (load: LazyComponent): Component => ({
  name: 'BehindScreen',
  setup() {
    const dialogs = shallowRef<Component>()
    const fetch = async () => {
      dialogs.value ??= (await load()).default
    }
    whenIdle(() => fetch().catch(() => {}))
    onScopeDispose(onAwaitedDialog(() => void fetch().catch(showError)))
    return () => dialogs.value && h(dialogs.value)
  },
})
