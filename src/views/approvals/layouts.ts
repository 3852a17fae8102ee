import type { Phase } from '@/components/approvals/phases'

export type Step = 'cancel' | 'submit' | 'finish'

interface Layout {
  /** Approvers are replaced and removed, and the last one is marked. */
  edits?: boolean
  adds?: boolean
  buttons?: readonly Step[]
}

/** What the submitter can do with the chain. Taking it back from an approver is offered by the chain itself. */
export const layouts: Record<Phase, Layout> = {
  building: { edits: true, adds: true, buttons: ['cancel', 'submit'] },
  agreed: { adds: true, buttons: ['cancel', 'finish'] },
  asked: {},
  completed: {},
  rejected: {},
  cancelled: {},
}
