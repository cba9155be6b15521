/** The planner's data as they travel to other devices: plain JSON, one key for each thing that a feature keeps. */
export type SyncData = { [key: string]: unknown }
