export { NoteScreen as default } from '../src/notes/composer/NoteScreen'
