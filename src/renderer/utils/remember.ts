import { computed } from 'vue'

/** Gives a value that is made once, and anew when something observed that it was made from has changed. */
export function remember<Value>(make: () => Value): () => Value {
  const kept = computed(make)
  return () => kept.value
}
