/*
 * Holds the Chinese words for days, times, amounts and repetitions as one Lists value. Within a
 * string, commas separate words of the same meaning. In the arrays the position carries the
 * meaning, as in the weekdays that begin with Sunday, so an empty string keeps the place of an
 * entry without a word.
 */
import type { Lists } from '../kinds'

/** Up to 59. */
const numbers = Array.from({ length: 60 }, (_, number) => {
  const [tens, ones] = [Math.floor(number / 10), number % 10]
  // For 0, charAt(-1) gives an empty string, so 20 gets no digit after its ten.
  const digit = (value: number) => '一二三四五六七八九'.charAt(value - 1)
  // A single ten goes without its digit: 10 is "十", 15 is "十五" and 25 is "二十五".
  return `${tens > 1 ? digit(tens) : ''}${tens ? '十' : ''}${digit(ones)}`
})

export const zh: Lists = {
  near: ['', '昨日', '今日', '明日', '', '大后天'],
  weekday: ['星期天,周天,礼拜天,礼拜日', '礼拜一', '礼拜二', '礼拜三', '礼拜四', '礼拜五', '礼拜六'],
  number: numbers,
  unit: ['天', '周,星期,个星期,礼拜,个礼拜', '月,个月', '年'],
  part: ['午夜,半夜', '凌晨', '早上,上午,早晨,清晨', '中午,正午', '下午', '傍晚,晚上', '夜里,夜间,深夜'],
  barePart: ['', '', '早', '', '', '晚'],
  ownPart: ['', '', '', '', '', '晚饭,晚饭局,晚餐,晚会,晚宴,晚班,晚自习'],
  partOfToday: ['', '', '今早', '', '', '今晚'],
  partOfTomorrow: ['', '', '明早', '', '', '明晚'],
  person: '见,给',
  name: '早饭,早餐,早点,早会,早市,早教,早班,晚点,周六福,一点点,号线,号楼,号店,号门,号机,号仓库,号站台,号会议室,号教室,号电池',
  amount: '点建议,点意见,点要求,片,杯,瓶,斤,公斤,升,勺,碗,块,个',
  possessive: '的',
  on: '在',
  from: '从',
  next: '下,下个',
  this: '这,这个,本',
  notNext: '上个,上,下下,下下个,最后一个',
  beforeIt: '前,以前,之前',
  afterIt: '以后,之后',
  later: '后,以后,之后',
  to: '到,至',
  and: '和,、,与',
  or: '或,或者,还是',
  every: '每,每个',
  except: '除了,除外',
  until: '到,至',
  daily: '每天,每日,天天',
  workdays: '工作日,每个工作日,平日',
  yearSign: '年',
  monthSign: '月',
  ending: '日,号',
  oclock: '点前,点后,点,点钟,时,点以前,点之前,点以后,点之后,点左右',
  hourEnding: '分',
  andHalf: '半',
  andQuarter: '一刻',
  quarterTo: '差一刻',
  halfHour: '半小时,半个小时',
  hours: '小时,个小时',
  minutes: '分钟',
  nth: ['', '第一个', '第二个', '第三个', '第四个'],
  unclear: '每隔,前一天,后一天,三刻,差,除外',
  unclearDay: '周末,周初,月底,月初,下个月',
}
