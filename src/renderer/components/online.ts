import { onScopeDispose, ref, type Ref } from 'vue'

/** Whether the machine has a network, followed while the component lives. */
export function useOnline(): Ref<boolean> {
  const online = ref(navigator.onLine)
  const follow = () => (online.value = navigator.onLine)
  const stop = new AbortController()
  window.addEventListener('online', follow, stop)
  window.addEventListener('offline', follow, stop)
  onScopeDispose(() => stop.abort())
  return online
}
