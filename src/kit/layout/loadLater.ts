import { defineAsyncComponent, h, type Component } from 'vue'
import FailedState from './FailedState.vue'
import LoadingState from './LoadingState.vue'

const ATTEMPTS = 5

/** In the place of a part that is not there, and without what that part is given. */
const inPlace = (stand: Component) => ({ inheritAttrs: false, render: () => h(stand) })

/**
 * A part of a screen that is loaded when it is first shown. On a bad line it is asked for again, and a screen never looks
 * complete without it.
 */
export const loadLater = <Part extends Component>(loader: () => Promise<{ default: Part }>) =>
  defineAsyncComponent({
    loader: async () => (await loader()).default,
    loadingComponent: inPlace(LoadingState),
    errorComponent: inPlace(FailedState),
    onError: (_, retry, fail, attempts) =>
      attempts < ATTEMPTS ? void setTimeout(retry, attempts * 1000) : fail(),
  })
