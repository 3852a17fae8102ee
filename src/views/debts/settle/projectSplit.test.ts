import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { useCompanyStore } from '@/store/masterData/company'
import { projects } from '@/store/masterData/options'
import { splitOf } from './projectSplit'

beforeEach(() => {
  setActivePinia(createPinia())
  useCompanyStore().dmProjects = projects([
    { dmProjectId: 1, projectName: '春季展会' },
    { dmProjectId: 2, projectName: '店面装修' },
  ] as never)
})

const part = (dmProjectId: number, shouldJe: number) => ({ dmProjectId, shouldJe })

test('a payment for merged records is shared as they are, without those that name no project', () => {
  const { split, isNamed } = splitOf({ ...part(0, 550), childList: [part(1, 100.1), part(0, 50), part(2, 100), part(1, 299.9)] })
  expect(isNamed).toBe(true)
  expect(
    split.projects?.map(({ projectName, _shouldJe, _rate, balanceProjectJe }) => [projectName, _shouldJe, _rate, balanceProjectJe]),
  ).toEqual([
    ['春季展会', 400, 0.8, undefined],
    ['店面装修', 100, 0.2, undefined],
  ])
})

test.each([
  ['its own project', part(2, 100), [], '店面装修'],
  ['no project', part(0, 100), [], undefined],
  ['a project that is gone', part(9, 100), [], undefined],
  ['merged records without projects', part(0, 100), [part(0, 100)], undefined],
])('otherwise it belongs to one project at most: %s', (_, debt, childList, projectName) => {
  const { split, isNamed } = splitOf({ ...debt, childList })
  expect([split.isMultiProject, split.project1?.projectName, isNamed]).toEqual([false, projectName, Boolean(projectName)])
})
