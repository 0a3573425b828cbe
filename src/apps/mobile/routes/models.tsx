export { ModelsScreen as default } from '../src/where/ModelsScreen'
