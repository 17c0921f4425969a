import { onMounted, onUnmounted, type ShallowRef } from 'vue'
import { pageHeading } from '@/core/branding/pageHeading'

/** The browser's title follows the heading of the page, whenever that comes or changes. */
export const followHeading = (page: Readonly<ShallowRef<HTMLElement | null>>) => {
  const read = () => {
    pageHeading.value = page.value?.querySelector('h1')?.textContent.trim() ?? ''
  }
  const observer = new MutationObserver(read)
  onMounted(() => {
    read()
    observer.observe(page.value!, { childList: true, characterData: true, subtree: true })
  })
  onUnmounted(() => observer.disconnect())
}
