export { FilesScreen as default } from '../src/files/FilesScreen'
