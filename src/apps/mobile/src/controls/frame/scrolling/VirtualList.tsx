export { FlashList as VirtualList } from '@shopify/flash-list'
