/** Whether an element is one to type or choose in: its keys are its own. */
export const isTextTarget = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('input, textarea, select') || target.isContentEditable)
