// Tells what the user has done from what a start or a new day changes by itself.

const freshMs = 2000
let askedAt = Number.NEGATIVE_INFINITY

/** For what was asked for outside the page: on a notification, a widget, by a link. */
export function noteUserRequest(): void {
  askedAt = performance.now()
}

export const hasUserJustActed = () =>
  navigator.userActivation?.isActive === true || performance.now() - askedAt < freshMs
