/*
 * Draws the search button and, once there are tags to filter by, a button for the tag list. Both
 * act through the app context: search raises the spotlight, while the filter button flips
 * `showMobileTagFilter`. Outside the phone form that flag opens a popover here; on a phone it only
 * reaches the sheet that watches the same flag.
 */
import { ListFilter, Search } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { IconButton } from '../../ui/IconButton'
import { KeyCap } from '../../ui/KeyCap'
import { Popover } from '../Popover'
import { useShell } from '../shellForm'
import { TagFilterList, TagFilterSwitch, useHiddenTags } from './TagFilter'

/** At the top of the day panel. */
export function QuickControls() {
  const { t } = useTranslation()
  const { setShowSpotlight, playUISound, filterableTags } = useAppContext()
  const { form } = useShell()
  return (
    <div className="flex gap-2">
      <button
        type="button"
        onClick={() => {
          setShowSpotlight(true)
          playUISound('spotlight')
        }}
        className="flex min-h-touch grow items-center gap-2 rounded-md border bg-surface px-3 text-soft transition-colors hover:bg-well"
      >
        <Search size={18} />
        {t('common.search')}
        {form === 'desktop' && (
          <span className="ml-auto">
            <KeyCap>Ctrl+K</KeyCap>
          </span>
        )}
      </button>
      {filterableTags.length > 0 && <TagFilterButton />}
    </div>
  )
}

/** A phone shows the list in a sheet of its own. */
function TagFilterButton() {
  const { t } = useTranslation()
  // The open state lives in the app context and not in this component, because the phone's sheet
  // follows it too. Whatever its name suggests, it also opens the popover on wider forms.
  const { showMobileTagFilter, setShowMobileTagFilter } = useAppContext()
  const { form } = useShell()
  // Gives the button its accent colours, so that a filter at work can be noticed while the list is
  // closed.
  const isFiltering = useHiddenTags()
  // The popover takes its anchor from here; the element is in place by the time a press opens the
  // list.
  const button = useRef<HTMLButtonElement>(null)
  const label = t('common.filterByTag')
  return (
    <>
      <IconButton
        ref={button}
        label={label}
        aria-expanded={showMobileTagFilter}
        onClick={() => setShowMobileTagFilter(isOpen => !isOpen)}
        className={`border ${isFiltering ? 'border-accent! bg-accent! text-on-accent!' : 'bg-surface'}`}
      >
        <ListFilter size={18} />
      </IconButton>
      {showMobileTagFilter && form !== 'phone' && (
        <Popover
          anchor={button.current}
          label={label}
          className="w-70 p-2"
          letsKeysPass
          onClose={() => setShowMobileTagFilter(false)}
        >
          <div className="flex items-center justify-between pl-3">
            <h2 className="font-semibold">{label}</h2>
            <TagFilterSwitch />
          </div>
          <div className="max-h-75 overflow-y-auto">
            <TagFilterList />
          </div>
        </Popover>
      )}
    </>
  )
}
