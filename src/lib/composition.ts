/**
 * Whether a key belongs to a running input method, which needs Escape, Enter, Tab and Space for itself. Some browsers
 * tell so only by the code 229.
 */
export const isComposing = ({ isComposing, keyCode }: Pick<KeyboardEvent, 'isComposing' | 'keyCode'>) =>
  isComposing || keyCode === 229
