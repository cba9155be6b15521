// How the notes of a vault are read and written, and what page and plugin write for each other. This also runs in the vault's
// plugin, which may be older or newer than this page: what either writes, the other has to read as it was meant.

export { shownNoteText } from './grammar/shownNote'
export { noteTextHash } from './notes/sections'
