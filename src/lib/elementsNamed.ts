/** Each server names the space of its elements in its own way. */
export const elementsNamed = (parent: Document | Element, name: string) =>
  [...parent.getElementsByTagName('*')].filter(({ localName }) => localName === name)
