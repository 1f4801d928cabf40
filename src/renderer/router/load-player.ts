/** Loaded on demand: the player is the largest part of the window, and its start doesn't need it. */
export const loadPlayer = () => import('@/renderer/components/Views/ZelPlayerUiView/ZelPlayerUiView.vue')
