import { type MouseEvent, useEffect, useRef } from 'react'

const nameOf = (button: Element) => button.getAttribute('aria-label') ?? button.textContent

const buttonsIn = (area: Element | null) => [...(area?.querySelectorAll('button') ?? [])]

/** To be spread on an area in which a form takes the place of a list: as that goes, what opened it has the focus again. */
export function useOpenerFocus(isFormOpen: boolean) {
  const area = useRef<HTMLDivElement>(null)
  const opener = useRef({ name: '', place: -1 })

  useEffect(() => {
    const { name, place } = opener.current
    if (isFormOpen || place < 0 || document.activeElement !== document.body) return
    const list = buttonsIn(area.current)
    // The button may have another name by now.
    const target = list.find(button => nameOf(button) === name) ?? list[place]
    target?.focus({ preventScroll: true })
  }, [isFormOpen])

  return {
    ref: area,
    onClickCapture({ target }: MouseEvent) {
      const button = !isFormOpen && (target as Element).closest('button')
      if (button) opener.current = { name: nameOf(button) ?? '', place: buttonsIn(area.current).indexOf(button) }
    },
  }
}
