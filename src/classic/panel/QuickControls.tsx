/*
 * A row of shortcuts: search, the tag filter, voice input and the bucket list. The buttons mostly
 * set flags in the app context, and what these open is drawn elsewhere. The tag filter is the
 * exception: its popover hangs from its own button here, except on a phone. Because its flag is
 * shared, it can be switched on from outside this row, even when there are no tags and so no
 * button.
 */
import { Lightbulb, ListFilter, Mic, Search } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { IconButton } from '../../ui/IconButton'
import { KeyCap } from '../../ui/KeyCap'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { Popover } from '../Popover'
import { TagFilterList, TagFilterSwitch, useHiddenTags } from './TagFilter'

/** At the top of the day panel. */
export function QuickControls() {
  const { t } = useTranslation()
  const { setShowSpotlight, setShowBucketList, playUISound, filterableTags } = useAppContext()
  const { showMobileTagFilter, setShowMobileTagFilter } = useAppContext()
  const { openVoiceInput } = useFeatureContext()
  const { form } = useClassic()
  // Asked for by its key while there are no tags, the filter must not spring open with the first one.
  const isAskedInVain = showMobileTagFilter && filterableTags.length === 0 && form !== 'phone'
  // Done in an effect because setting the context's state while drawing isn't allowed. Clearing
  // the flag makes the condition false, so it runs once per request and doesn't loop. On a phone
  // the flag is left alone.
  useEffect(() => {
    if (isAskedInVain) setShowMobileTagFilter(false)
  }, [isAskedInVain, setShowMobileTagFilter])
  return (
    <div className="flex gap-1.5 touch-unscaled">
      <button
        type="button"
        onClick={() => {
          // The label on the button names the keys on a desk only, where Ctrl+K is shown beside
          // it. The other two buttons add their letter to the label on every form but the phone.
          setShowSpotlight(true)
          playUISound('spotlight')
        }}
        className="flex min-h-touch min-w-0 grow items-center gap-2 overflow-hidden rounded-md border bg-surface px-2.5 text-sm text-soft transition-colors hover:bg-well"
      >
        <Search size={18} className="shrink-0" />
        {/* Beside a long word, the key wraps out of sight. */}
        <span className="flex h-6.5 min-w-0 grow flex-wrap justify-between gap-2 overflow-hidden">
          <span className="leading-6.5">{t('common.search')}</span>
          {form === 'desktop' && <KeyCap>Ctrl+K</KeyCap>}
        </span>
      </button>
      {filterableTags.length > 0 && <TagFilterButton />}
      <IconButton
        label={`${t('shortcuts.voiceTaskInput')}${form === 'phone' ? '' : ' (V)'}`}
        onClick={openVoiceInput}
        className="border bg-surface"
      >
        <Mic size={18} />
      </IconButton>
      <IconButton
        label={`${t('bucket.title')}${form === 'phone' ? '' : ' (U)'}`}
        onClick={() => setShowBucketList(true)}
        className="border bg-surface"
      >
        <Lightbulb size={18} />
      </IconButton>
    </div>
  )
}

/** A phone shows the list in a sheet of its own. */
function TagFilterButton() {
  const { t } = useTranslation()
  // Open or closed is the context's flag, not local state, so this button, a key and the phone's
  // sheet agree on it. Closing the popover must therefore clear that flag.
  const { showMobileTagFilter, setShowMobileTagFilter } = useAppContext()
  const { form } = useClassic()
  // Fills the button with the accent colour while a filter is in force, so that it can be noticed
  // with the popover closed.
  const isFiltering = useHiddenTags()
  // State and not a ref: the flag may already be on at the first draw, when the element doesn't
  // exist yet. Storing the element draws again, and the popover then gets its anchor.
  const [button, setButton] = useState<HTMLElement | null>(null)
  const label = t('common.filterByTag')
  return (
    <>
      <IconButton
        ref={setButton}
        label={label}
        aria-expanded={showMobileTagFilter}
        onClick={() => setShowMobileTagFilter(isOpen => !isOpen)}
        className={`border ${isFiltering ? 'border-accent! bg-accent! text-on-accent!' : 'bg-surface'}`}
      >
        <ListFilter size={18} />
      </IconButton>
      {showMobileTagFilter && form !== 'phone' && (
        <Popover
          anchor={button}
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
