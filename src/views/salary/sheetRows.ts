import { useRouter } from 'vue-router'
import { routeTo } from '@/app/routeTable'
import { nameRule, required } from '@/components/records/fieldRules'
import { confirmed } from '@/store/kit/action'
import { nextMonthOf, previousMonthOf } from '@/utils/dateUtil'
import type { OptionItem } from '@/utils/optionTables'

/** What a pay list is made of, for which month, and what it is called: the same for a new one and for one that is changed. */
export function useSheetRows(templates: () => OptionItem[]) {
  const router = useRouter()

  async function toTemplates() {
    if (await confirmed('确实要跳转前往工资模板管理吗？')) await router.push(routeTo('SalaryTemplateMain'))
  }

  /** The month before the chosen one, and the one after it. */
  const months = [
    { text: '上月', value: (now: unknown) => previousMonthOf(String(now)) },
    { text: '下月', value: (now: unknown) => nextMonthOf(String(now)) },
  ]

  return [
    {
      name: 'tplId',
      label: '模板',
      type: 'choice',
      placeholder: '点击选择',
      options: templates,
      icons: [{ icon: 'plus', label: '工资模板管理', act: toTemplates }],
      rules: [required('模板不能为空')],
    },
    { name: 'yyyyMM', label: '月份', type: 'month', picks: months, clearable: false, rules: [required('日期不能为空')] },
    { name: 'name', label: '名称', placeholder: '请输入名称', rules: [required('名称不能为空'), nameRule] },
  ] as const
}
