import dayjs from 'dayjs'

/** The books are kept in one time zone, wherever the server stands. */
export const timeZone = 'Asia/Shanghai'
process.env.TZ = timeZone

export const timeText = (time: Date | string | null | undefined) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm:ss') : '')

export const today = () => dayjs().format('YYYY-MM-DD')
