type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey'>

const modifierKeys = ['Meta', 'Shift', 'Alt', 'Control']
/** Without a modifier, these walk through the dialog and close it. */
const dialogKeys = ['Tab', 'Escape']

/** With Alt held a key gives signs such as "˚", and the letters of other alphabets are no shortcuts: there it goes by its place. */
function keyName({ key, code, altKey }: KeyPress): string {
  if (code === 'Space') return 'Space'
  const byPlace = code.match(/^(?:Key|Digit)(.)$/)?.[1]
  if (byPlace && (altKey || /[^\p{Script=Latin}\p{N}\p{P}\p{S}]/u.test(key))) return byPlace
  return key.length === 1 ? key.toUpperCase() : key
}

/** A pressed combination as the desktop shell names it, such as "Cmd+Shift+K"; null for what is no hotkey. */
export function hotkeyOf(press: KeyPress): string | null {
  const { key, metaKey, ctrlKey, altKey, shiftKey } = press
  if (modifierKeys.includes(key)) return null
  if (dialogKeys.includes(key) && !metaKey && !ctrlKey && !altKey) return null
  const held = [metaKey && 'Cmd', ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift']
  return [...held, keyName(press)].filter(Boolean).join('+')
}
