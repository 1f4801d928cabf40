/** The player is the largest part of the window, and none of its start. */
export const loadPlayer = () => import('@/renderer/components/Views/ZelPlayerUiView/ZelPlayerUiView.vue')
