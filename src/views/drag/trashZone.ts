/** Whether a finger is over the trash button. Where none is shown, nothing is deleted. */
export function isOverTrashZone({ x, y }: { x: number; y: number }, button: Element | null): boolean {
  const box = button?.getBoundingClientRect()
  return box !== undefined && x >= box.left && x <= box.right && y >= box.top && y <= box.bottom
}
