/*
 * Checks how `splitOf` shares a payment by projects: over several with open amounts, for one
 * project, or for none. The cases lean on a company store that knows projects 1 and 2 but neither
 * 3 nor 9.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { requestFields } from '@/components/pickers/projectSplit'
import { useCompanyStore } from '@/store/masterData/company'
import { projects } from '@/store/masterData/options'
import { splitOf } from './projectSplit'

beforeEach(() => {
  // The new Pinia must be active before `useCompanyStore` is called, and it keeps the tests from
  // sharing state.
  setActivePinia(createPinia())
  useCompanyStore().dmProjects = projects([
    { dmProjectId: 1, projectName: '春季展会' },
    { dmProjectId: 2, projectName: '店面装修' },
  ] as never)
})

const open = (dmProjectId: number, je: number) => ({ dmProjectId, je })

test('a payment for merged records is shared by what is open for their projects', () => {
  const { split, isNamed } = splitOf({ dmProjectId: 1, projects: [open(1, 400), open(3, 0), open(2, 100)] })
  expect(isNamed).toBe(true)
  expect(
    split.projects?.map(({ projectName, _shouldJe, _rate, balanceProjectJe }) => [projectName, _shouldJe, _rate, balanceProjectJe]),
  ).toEqual([
    ['春季展会', 400, 0.8, undefined],
    ['店面装修', 100, 0.2, undefined],
  ])
})

// In the last case the debt names project 1, but its merged parts count instead, and none of them
// is open.
test.each([
  ['its own project', 2, [], '店面装修'],
  ['no project', 0, [], undefined],
  ['merged records whose projects are all paid', 1, [open(1, 0)], undefined],
])('otherwise it belongs to one project at most: %s', (_, dmProjectId, projects, projectName) => {
  const { split, isNamed } = splitOf({ dmProjectId, projects })
  expect([split.isMultiProject, split.project1?.projectName, isNamed]).toEqual([false, projectName, Boolean(projectName)])
})

// The store has no entry for 9, so there is no name to copy, but the id is kept and reaches the
// request.
test('a project that a colleague has just added is paid for before its name is known', () => {
  const { split, isNamed } = splitOf({ dmProjectId: 9, projects: [] })
  expect([requestFields(split, 100), isNamed]).toEqual([{ isMultiProject: 0, multiProjectJson: '', dmProjectId: 9 }, true])
})
