/*
 * Builds the conditions by which work logs are searched: days, person, a toggle and two keywords.
 * The person is held as a bare id, and `personOf` turns it back into a record from the store for
 * both the picker and the label.
 */
import { days, keyword, toggle, type Condition } from '@/components/lists/conditions'
import { everybody, useWorkLogStore, type WorkLogsAsked } from '@/store/workLogs'
import { validateUtil } from '@/utils/validateUtil'

/** One of the people whose logs the user may read. */
const person: Condition<WorkLogsAsked> = {
  keys: ['userId'],
  field: {
    type: 'recordPicker',
    name: 'userId',
    label: '人员',
    // A function, so the store is asked for when the props are needed, not while this module
    // loads.
    props: () => ({ columns: useWorkLogStore().selfRightData, placeholder: '点击选择' }),
    read: ({ userId }) => personOf(userId) ?? {},
    write: (value) => ({ userId: (value as { _key?: string } | null)?._key ?? '' }),
  },
  says: ({ userId }) => personOf(userId)?._label ?? '',
}

/**
 * Keys are compared as texts, so a numeric id is found too.
 */
const personOf = (userId: string) => useWorkLogStore().selfRightData.find(({ _key }) => _key === String(userId))

const hiding = toggle<WorkLogsAsked>('isOpen', '隐藏非我管辖的公开的', '1', '')

const word = (key: 'workPlanKey' | 'workLogKey', label: string) =>
  keyword<WorkLogsAsked>(key, `请输入${label}`, label, 'refused', validateUtil.title)

/**
 * The overrides must follow the spreads, or the spread values would win.
 */
export const workLogConditions: Condition<WorkLogsAsked>[] = [
  { ...days<WorkLogsAsked>(['beginRq', 'endRq'], '查询日期', ['本日', '昨日', '本周', '上周', '3日', '7日']), days: undefined },
  person,
  { ...hiding, field: { ...hiding.field, show: ({ userId }) => userId === everybody } },
  word('workPlanKey', '计划关键字'),
  word('workLogKey', '日志关键字'),
]
