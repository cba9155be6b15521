// Areas of life group goals, goals group projects, and projects group tasks. Fields that other features add travel
// through every operation unchanged.

export type PlanStatus = 'active' | 'completed' | 'archived'

interface PlanRecord {
  id: string
  createdAt: string
  updatedAt: string
  [field: string]: unknown
}

interface Plan extends PlanRecord {
  title: string
  description?: string
  status: PlanStatus
  color?: string
  /** Empty or absent: everybody. */
  assignedUserSyncIds?: string[]
}

export interface Goal extends Plan {
  areaId?: string
  startDate?: string
  targetDate?: string
  hideStalled?: boolean
}

export interface Project extends Plan {
  /** Absent for a standalone project. */
  goalId?: string
  targetDate?: string
  /** Among the projects of the same goal; absent until one of them was moved. */
  sortOrder?: number
  archived?: boolean
}

export interface Area extends PlanRecord {
  name: string
  color: string
  order?: number
}
