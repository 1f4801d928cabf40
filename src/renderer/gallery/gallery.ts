/** For developers, never shipped: every element of the window in each of its states. `npm run gallery` serves it. */
import { createApp } from 'vue'
import { ElementsPlugin } from '@/renderer/components/elements/ElementsPlugin'
import { I18nViewPlugin } from '@/renderer/utils/i18n/I18nViewPlugin'
import '@/renderer/styles/global.css'
import ElementsGallery from './ElementsGallery.vue'

createApp(ElementsGallery).use(I18nViewPlugin).use(ElementsPlugin).mount('#app')
