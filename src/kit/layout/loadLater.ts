import { defineAsyncComponent, h, watch, type Component } from 'vue'
import { connection } from '@/core/connection'
import FailedState from './FailedState.vue'
import LoadingState from './LoadingState.vue'

const ATTEMPTS = 5

/** Renders `placeholder`. Does not pass it the props, which are for the component that is still loading. */
const withoutProps = (placeholder: Component) => ({ inheritAttrs: false, render: () => h(placeholder) })

/**
 * Defines a component whose code is loaded when it is first shown. Until then, a loading state is shown. If loading
 * fails, it is tried up to five times, and then an error is shown. While offline, the next try waits until the
 * connection changes.
 */
export const loadLater = <Part extends Component>(loader: () => Promise<{ default: Part }>) =>
  defineAsyncComponent({
    loader: async () => (await loader()).default,
    loadingComponent: withoutProps(LoadingState),
    errorComponent: withoutProps(FailedState),
    onError: (_, retry, fail, attempts) => {
      if (connection.state.value === 'offline') watch(connection.state, retry, { once: true })
      else if (attempts < ATTEMPTS) setTimeout(retry, attempts * 1000)
      else fail()
    },
  })
