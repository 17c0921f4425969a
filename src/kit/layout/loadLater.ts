import { defineAsyncComponent, h, watch, type Component } from 'vue'
import { connection } from '@/core/connection'
import FailedState from './FailedState.vue'
import LoadingState from './LoadingState.vue'

const ATTEMPTS = 5

/** In the place of a part that is not there, and without what that part is given. */
const inPlace = (stand: Component) => ({ inheritAttrs: false, render: () => h(stand) })

/**
 * A part of a screen that is loaded when it is first shown. On a bad line it is asked for again, without one as soon as
 * there is one, and a screen never looks complete without it.
 */
export const loadLater = <Part extends Component>(loader: () => Promise<{ default: Part }>) =>
  defineAsyncComponent({
    loader: async () => (await loader()).default,
    loadingComponent: inPlace(LoadingState),
    errorComponent: inPlace(FailedState),
    onError: (_, retry, fail, attempts) => {
      if (connection.state.value === 'offline') watch(connection.state, retry, { once: true })
      else if (attempts < ATTEMPTS) setTimeout(retry, attempts * 1000)
      else fail()
    },
  })
