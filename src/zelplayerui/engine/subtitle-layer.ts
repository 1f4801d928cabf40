export { SUBTITLE_LAYER } from '@/lib/media-engine'
