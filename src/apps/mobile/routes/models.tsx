export { ModelsScreen as default } from '../src/chatTarget/ModelsScreen'
