/** How long a task takes of which nobody has said it. */
export const usualMinutes = 30
