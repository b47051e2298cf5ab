/*
 * Fills an empty venue store with demo venues, halls, sessions and goods, and books one visit for
 * the demo member. The two tables hold plain data, and the seeding function walks them from parent
 * to child: venues first, then each hall, its session and that session's goods. The ids written in
 * the tables tie the levels together, so a hall's venueId has to match an entry of VENUES.
 */
import { STOCK_PICTURES } from '../../domain/pictures.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { hasRows } from './common.ts';
import { FIRST_INSTRUMENT, MEMBER } from './market.ts';

/**
 * Sort orders go up in tens, which leaves room to place another venue between two without
 * renumbering them.
 */
const VENUES = [
  {
    id: 'VENUE-DEMO-001',
    name: '滨江艺术拍卖中心',
    picUrl: STOCK_PICTURES.banner,
    address: '上海市浦东新区滨江大道 88 号（演示）',
    introduction: '集预展、鉴赏与现场交割于一体的综合艺术拍卖场馆。',
    businessHours: '09:00-18:00',
    contactPhone: '400-000-1001',
    sortOrder: 10,
  },
  {
    id: 'VENUE-DEMO-002',
    name: '景德镇陶瓷艺术馆',
    picUrl: STOCK_PICTURES.goods,
    address: '江西省景德镇市珠山区瓷都大道 66 号（演示）',
    introduction: '专注历代青花与当代名家陶瓷的主题展馆。',
    businessHours: '10:00-20:00',
    contactPhone: '400-000-1002',
    sortOrder: 20,
  },
];

/** Each hall has one session, which shows the goods of one section: code, price and booth. */
const EXHIBITIONS = [
  {
    venueId: 'VENUE-DEMO-001',
    hall: {
      id: 'HALL-DEMO-001',
      name: '中国书画精品预展',
      description: '集中展示历代名家书画精品。',
      picUrl: STOCK_PICTURES.info,
      sortOrder: 10,
    },
    session: { id: 'SESSION-DEMO-001', name: '全天预约场', startTime: '00:00', endTime: '23:59', capacity: 80 },
    sectionName: '书画珍品',
    goods: [
      [FIRST_INSTRUMENT, '100.00', 'A-01'],
      ['QMSHT', '168.00', 'A-02'],
      ['FTSC', '198.00', 'A-03'],
    ],
  },
  {
    venueId: 'VENUE-DEMO-001',
    hall: {
      id: 'HALL-DEMO-002',
      name: '版权典藏专题展',
      description: '呈现纪念册、邮票与丝绸版画等版权藏品。',
      picUrl: STOCK_PICTURES.banner,
      sortOrder: 20,
    },
    session: { id: 'SESSION-DEMO-002', name: '下午鉴赏场', startTime: '13:30', endTime: '17:30', capacity: 50 },
    sectionName: '版权典藏',
    goods: [
      ['KVTC', '66.00', 'B-01'],
      ['SXYP', '52.00', 'B-02'],
      ['DHSB', '136.00', 'B-03'],
    ],
  },
  {
    venueId: 'VENUE-DEMO-002',
    hall: {
      id: 'HALL-DEMO-003',
      name: '青花瓷器专场',
      description: '近距离鉴赏元明青花的代表器型。',
      picUrl: STOCK_PICTURES.goods,
      sortOrder: 10,
    },
    session: { id: 'SESSION-DEMO-003', name: '晚间专场', startTime: '18:00', endTime: '21:30', capacity: 60 },
    sectionName: '陶瓷精品',
    goods: [
      ['JDCQ', '118.00', 'C-01'],
      ['YHCQ', '218.00', 'C-02'],
      ['GGZXS', '128.00', 'C-03'],
    ],
  },
];

export function seedVenueCenter(service: ExchangeService): boolean {
  // One venue of whatever origin is enough to skip everything below, the member's appointment
  // included, so a repeated run does not book twice.
  if (hasRows(service, 'venues')) return false;
  for (const venue of VENUES) service.upsertVenue(venue);

  // Counts on through all three exhibitions rather than starting again for each, because the
  // goods' ids are built from it.
  let position = 0;
  for (const { venueId, hall, session, sectionName, goods } of EXHIBITIONS) {
    service.upsertExhibitionHall({ ...hall, venueId });
    service.upsertVenueSession({ ...session, hallId: hall.id, sortOrder: 10 });
    for (const [stockCode, applyPrice, boothNo] of goods) {
      position += 1;
      // KVTC opens the second exhibition as the fourth good overall: it gets the id
      // VGOOD-DEMO-004, the goods picture because 4 is even, and sort order 40.
      service.upsertVenueGood({
        id: `VGOOD-DEMO-${String(position).padStart(3, '0')}`,
        venueId,
        sessionId: session.id,
        sectionName,
        stockCode,
        applyPrice,
        boothNo,
        picUrl: position % 2 === 1 ? STOCK_PICTURES.info : STOCK_PICTURES.goods,
        sortOrder: position * 10,
      });
    }
  }
  // Comes last because the session has to exist by then. It is the one session that runs from
  // 00:00 to 23:59.
  service.makeVenueAppointment({ fundAccount: MEMBER, sessionId: 'SESSION-DEMO-001' });
  return true;
}
