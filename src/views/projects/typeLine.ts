import type { ItemField } from '@/components/lists/listConfig'
import { withTypes } from '@/store/projects/project'

type Typed = Parameters<typeof withTypes>[0] & { endRq: string }

/** Of what kind and category a project is, and until when it runs. */
export const typeLine = (label: string, gap = ''): ItemField<Typed> => ({
  label,
  value(project) {
    const { extType1, extType2 } = withTypes(project)
    return [extType1, extType2].filter(Boolean).join(`${gap}/${gap}`) + (project.endRq && `${gap}(${project.endRq})`)
  },
})
