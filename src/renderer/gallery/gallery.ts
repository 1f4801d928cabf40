/** For developers, never shipped: every element of the window in each of its states. `npm run gallery` serves it. */
import { createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ElementsPlugin } from '@/renderer/components/elements/ElementsPlugin'
import { DiskService } from '@/renderer/utils/DiskService'
import { I18nViewPlugin } from '@/renderer/utils/i18n/I18nViewPlugin'
import '@/renderer/styles/global.css'
import ElementsGallery from './ElementsGallery.vue'
import { createGalleryStore } from './library'

const store = createGalleryStore()
const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/:screen*', component: ElementsGallery }],
})

// A page has no access to disks: the developer types the folder, and `/media/cdrom` stands for a read-only one.
Object.assign(DiskService.getInstance(), {
  openFolderSelectionDialog: async (folder: string) =>
    prompt('Dossier, ou /media/cdrom', folder) ?? undefined,
  canWrite: (path: string) => !path.startsWith('/media/cdrom'),
} satisfies Partial<DiskService>)

createApp(ElementsGallery).use(store).use(router).use(I18nViewPlugin).use(ElementsPlugin).mount('#app')
