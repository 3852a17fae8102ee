import { FORM_KEY } from 'vant/es/utils/constant'
import { getCurrentInstance, inject, onUnmounted, provide, type ComponentInternalInstance, type InjectionKey } from 'vue'

interface FieldsOfForm {
  link(field: ComponentInternalInstance): void
  unlink(field: ComponentInternalInstance): void
}

const key = FORM_KEY as InjectionKey<FieldsOfForm>

/**
 * For a part of a form with a list of any length: to the form all its fields are one. It sorts what it has whenever a field is
 * added, which takes minutes with thousands of them.
 */
export function useManyFields() {
  const form = inject(key, undefined)
  const self = getCurrentInstance()!
  if (!form) return
  const fields = new Set<ComponentInternalInstance>()
  provide(key, { ...form, link: (field) => fields.add(field), unlink: (field) => fields.delete(field) })
  const validate = async () => {
    const proxies = [...fields].map(({ proxy }) => proxy as unknown as { validate(): Promise<unknown> })
    return (await Promise.all(proxies.map((field) => field.validate()))).find(Boolean)
  }
  Object.assign(self.proxy!, { validate })
  form.link(self)
  onUnmounted(() => form.unlink(self))
}
