/**
 * An icon in a line of text that is hit all the same: by a mouse on its padding, by a finger farther out. A positioned
 * box or an opacity on every such button makes long lists slow.
 */
export const smallButton =
  '-m-1.25 p-1.25 -outline-offset-3 pointer-coarse:relative pointer-coarse:after:absolute pointer-coarse:after:-inset-0.75'
