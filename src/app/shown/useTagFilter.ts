/*
 * Keeps the tag choice in shared state, offers commands that change it, and describes through its
 * slices what is stored on this device. Whether the mobile filter is open has no slice, so these
 * slices don't store it.
 */
import { useCommands, useSharedState } from '../../core/members'
import { jsonSlice } from '../../core/storedSlice'

/** The tags whose tasks the views show; tasks without tags always show. */
export function useTagFilter() {
  const [selectedTags, setSelectedTags] = useSharedState<string[]>([])
  const [showUntagged, setShowUntagged] = useSharedState(true)
  const [showMobileTagFilter, setShowMobileTagFilter] = useSharedState(false)

  const commands = useCommands({
    // ['a', 'b'] with 'a' toggled gives ['b']; toggled again, 'a' comes back at the end: ['b',
    // 'a'].
    toggleTag: (tag: string) =>
      setSelectedTags(tags => (tags.includes(tag) ? tags.filter(other => other !== tag) : [...tags, tag])),
    clearTagFilter: () => setSelectedTags([]),
  })

  return {
    selectedTags,
    setSelectedTags,
    showUntagged,
    setShowUntagged,
    showMobileTagFilter,
    setShowMobileTagFilter,
    ...commands,
    slices: [
      jsonSlice('dar-adarave-selected-tags', setSelectedTags, { deviceOnly: true }),
      jsonSlice('dar-adarave-show-untagged', setShowUntagged, { deviceOnly: true }),
    ],
  }
}
