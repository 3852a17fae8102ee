/*
 * Holds the vant field rules of the sign-in forms and the check that runs them. Rules of a field
 * are tried in order and stop at the first failure, so an empty field gets its own message before
 * any about the format.
 */
import type { FieldRule, FormInstance } from 'vant'
import { validateUtil } from '@/utils/validateUtil'

const required = (message: string): FieldRule => ({ required: true, message })
const proper: FieldRule = { pattern: validateUtil.title, message: '输入的内容有不合规的字符。' }

export const mobileRules = (which = ''): FieldRule[] => [
  required(`${which}手机号码不能为空`),
  { pattern: validateUtil.mobile, message: `请输入合法的${which}手机号码。` },
]

export const pictureCodeRules = [required('图形验证码不能为空')]
export const smsCodeRules = [required('短信验证码不能为空')]
export const properPictureCodeRules = [...pictureCodeRules, proper]
export const properSmsCodeRules = [...smsCodeRules, proper]

export const userNameRules: FieldRule[] = [required('姓名不能为空'), { pattern: validateUtil.title, message: '输入的内容有不合规字符。' }]

export const passwordRules: FieldRule[] = [
  required('密码不能为空'),
  { pattern: validateUtil.password, message: '密码必须是字母与数字的组合，长度不少于6位、不超过20位。' },
]

/**
 * Takes a getter, so the password is read at each check and not when the rules are built.
 */
export const repeatRules = (password: () => string): FieldRule[] => [
  required('请再输入一次密码'),
  { validator: (repeat) => repeat === password(), message: '两次输入密码不一致！' },
]

/** Whether these fields, or all of them, can be sent. What is wrong shows under each. */
export async function areValid(form: FormInstance | null, ...names: string[]) {
  // Without names, undefined makes vant check all fields. A null form yields undefined, which
  // callers can treat as not valid.
  const check = form?.validate(names.length > 0 ? names : undefined)
  return check?.then(
    () => true,
    () => false,
  )
}
