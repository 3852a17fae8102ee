import { defineComponent, h, type Component } from 'vue'
import { useRoute } from 'vue-router'
import type { Answer } from '@/api/request'
import type { RowPick, FormRow } from '@/components/forms/formTable'
import type { Hurdle } from '@/components/forms/questions'
import type { Entries } from '@/components/lists/listConfig'
import { needed } from '@/components/records/fieldRules'
import type { RecordFormTable } from '@/components/records/recordKind'
import { recordForm } from '@/components/records/recordScreens'
import { newRecords } from '@/store/catalogue/lists'
import { useStuffStore } from '@/store/catalogue/stuff'
import { useUserStore } from '@/store/session/user'

/** What the lists and forms of the catalogue have in common. */

interface Listed {
  isAvailable?: string | number | null
}

const state = ({ isAvailable }: Listed) => (Number(isAvailable) === 1 ? '已启用' : '未启用')

export const enabledLine = {
  label: '是否启用',
  value: state,
  valueClass: ({ isAvailable }: Listed) => (Number(isAvailable) === 1 ? undefined : 'color-red'),
}
export const sheetEnd = [
  { label: '是否可用', value: state },
  { label: '排序', value: 'orderby', notSure: true },
] as const

export const listed = {
  working: true,
  question: '确定要删除吗？',
  givenUp: '取消删除',
  titleFieldClass: ({ extOperable }: { extOperable: boolean }) => (extOperable ? undefined : 'color-disabled'),
}

/** Order numbers go on from the highest. */
const afterHighest = (highest: (companyId: number) => Promise<Answer<number>>): RowPick => ({
  text: '最大+1',
  value: async () => Number((await highest(useUserStore().getCurrentCompanyId())).data) + 1,
})

export const orderbyRow = <Model extends { orderby?: unknown }>(highest: Parameters<typeof afterHighest>[0]) =>
  ({
    name: 'orderby',
    label: '排序号',
    type: 'digit',
    ...needed('请输入排序号'),
    picks: [afterHighest(highest)],
  }) as unknown as FormRow<Model>

const hint = '取消勾选后，记账时不显示，查询时显示'
export const enabledRow = { name: 'isAvailable', label: '是否启用', type: 'switch', hint } as const

type RecordName = keyof typeof newRecords
type RecordOf<Name extends RecordName> = ReturnType<(typeof newRecords)[Name]>

interface Form<Name extends RecordName, Model extends object = RecordOf<Name>> extends Pick<RecordFormTable<Model>, 'lenient' | 'next'> {
  /** Stands in the way of changing the record from what it was. */
  hurdles?: (model: Model, before: Model) => readonly Hurdle[]
  /** What the form is called for a new record, and for changing one. */
  titles: readonly [add: string, edit: string]
  /** Where the store holds the record that is being changed. */
  record: Name
  /** It has one as soon as it is stored. */
  id: Extract<keyof Model, Parameters<ReturnType<typeof useStuffStore>['renewCurrentItem']>[1]>
  fields: (isNew: boolean) => Entries<FormRow<Model>>
  prepare?: () => Promise<unknown>
  create: (model: Model & { companyId: number; requestKey: string }) => Promise<unknown>
  update: (model: Model & { companyId: number }) => Promise<unknown>
}

/** One address for several forms: the query says which is meant. */
export const formBy = (key: string, forms: Readonly<Record<string, Component>>) =>
  defineComponent({
    setup() {
      const { query } = useRoute()
      return () => h(forms[String(query[key])] ?? Object.values(forms)[0], { onContextmenu: (event: Event) => event.preventDefault() })
    },
  })

export function catalogueForm<Name extends RecordName>({
  titles,
  record,
  id,
  fields,
  prepare,
  create,
  update,
  hurdles,
  lenient,
  next,
}: Form<Name>) {
  type Model = RecordOf<Name>
  const held = () => useStuffStore()[record] as Model
  const form = (isNew: boolean) =>
    recordForm<Model>({
      title: titles[isNew ? 0 : 1],
      fields: fields(isNew),
      async open() {
        await prepare?.()
        // A new category may have its parent already.
        return isNew || held()[id] ? held() : undefined
      },
      save: (model, { companyId }, requestKey) => (isNew ? create({ ...model, companyId, requestKey }) : update({ ...model, companyId })),
      hurdles: (model) => (!isNew && hurdles?.(model, held())) || [],
      done: '',
      refused: () => isNew || useStuffStore().renewCurrentItem(record, id),
      refusalsShown: true,
      lenient,
      cancel: !(isNew && next),
      next: isNew ? next : undefined,
    })
  return formBy('type', { edit: form(false), add: form(true) })
}
