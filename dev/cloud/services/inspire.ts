import { cutText } from '../../../shared/text/cut-text.ts';
import type { Cloud } from '../cloud.ts';
import type { Spoken } from '../http/language.ts';
import { Refusal, type Routes, type Said, textOf } from '../http/router.ts';

interface Pattern {
  words: RegExp;
  label: Said;
  /** Name, tagline and what to take from it; each is a proven way to build such a product, no real product. */
  cards: Record<Spoken, [name: string, tagline: string, highlights: string[]][]>;
}

/** Ways that products of one kind are usually built. The stand-in knows no market, so it names no products and no figures. */
export function inspire(cloud: Cloud): Routes {
  return {
    'POST /api/inspire': cloud.accounts.signedIn(({ body, locale }, user) => {
      const idea = textOf(body.idea);
      if (!idea) throw new Refusal(400, texts.idea);
      const mode = textOf(body.mode);
      const pattern = patterns.find(({ words }) => words.test(idea)) ?? (mode === 'game' ? game : anything);
      const label = pattern.label[locale];
      cloud.usage.count('inspire', user.id);
      return {
        category_label: label,
        cards: pattern.cards[locale].map(([name, tagline, highlights]) => ({
          name,
          url: `https://duckduckgo.com/?${new URLSearchParams({ q: `${label} ${name}` })}`,
          audience: texts.sample[locale],
          tagline,
          highlights,
          ...(mode === 'game' && { kind: 'web-game' }),
        })),
        queries: [label, cutText(idea, 60)],
        cached: false,
      };
    }),
  };
}

const game: Pattern = {
  words: /game|游戏|permainan|gim\b|puzzle|消除|跑酷/i,
  label: { zh: '小游戏', en: 'small games', id: 'game mini' },
  cards: {
    zh: [
      ['一局一分钟', '随时开始，随时放下', ['打开就能玩，不用教程', '失败后一秒重来', '显示自己的最好成绩']],
      ['每日一题', '每天同一道题，和朋友比', ['每天只有一题', '结果能一键分享', '连续天数让人想回来']],
      ['越玩越强', '每局都留下一点进步', ['每局结束有奖励', '升级看得见', '难度慢慢上来']],
    ],
    en: [
      [
        'One-minute rounds',
        'Begin at once, stop at any time',
        ['No tutorial: the first tap plays', 'Back in after a loss within a second', 'Shows your own best'],
      ],
      [
        'A puzzle a day',
        'The same for everyone, so friends compare',
        ['One puzzle each day', 'The result can be shared in one tap', 'A streak invites you back'],
      ],
      [
        'Stronger every round',
        'Each round leaves something behind',
        ['A reward at every end', 'Upgrades you can see', 'Gets harder slowly'],
      ],
    ],
    id: [
      [
        'Ronde satu menit',
        'Mulai kapan saja, berhenti kapan saja',
        ['Tanpa tutorial, langsung main', 'Ulang dalam satu detik', 'Menampilkan skor terbaikmu'],
      ],
      [
        'Satu teka-teki sehari',
        'Sama untuk semua, jadi bisa dibandingkan',
        ['Satu teka-teki setiap hari', 'Hasil mudah dibagikan', 'Rangkaian hari mengajak kembali'],
      ],
      [
        'Makin kuat tiap ronde',
        'Setiap ronde meninggalkan kemajuan',
        ['Hadiah di setiap akhir', 'Peningkatan yang terlihat', 'Tingkat sulit naik perlahan'],
      ],
    ],
  },
};

const patterns: Pattern[] = [
  game,
  {
    words: /caf|coffee|restaurant|bakery|menu|food|咖啡|餐|烘焙|菜单|kopi|resto|makan/i,
    label: { zh: '餐饮小店', en: 'cafés and restaurants', id: 'kafe dan restoran' },
    cards: {
      zh: [
        [
          '菜单放在最前面',
          '来的人先想看吃什么、多少钱',
          ['首屏就是菜单和价格', '照片少而真实', '今天卖完的直接标出'],
        ],
        [
          '一键到店',
          '地址、时间、电话随手可点',
          ['现在是否营业一眼看清', '点一下就导航', '节假日时间单独写'],
        ],
        ['先订后取', '不排队，到点来拿', ['选好取餐时间', '订单有编号', '店里能随时停止接单']],
      ],
      en: [
        [
          'Menu first',
          'People come to see what there is and what it costs',
          ['Menu and prices on the first screen', 'Few photos, all real', 'Sold out is marked at once'],
        ],
        [
          'One tap to the door',
          'Address, hours and phone where the thumb is',
          ['Says whether it is open now', 'A tap starts the route', 'Holidays have their own hours'],
        ],
        [
          'Order ahead',
          'No queue: pick it up at the chosen time',
          ['Choose a time', 'Each order has a number', 'The shop can pause orders'],
        ],
      ],
      id: [
        [
          'Menu di depan',
          'Orang datang untuk melihat pilihan dan harga',
          ['Menu dan harga di layar pertama', 'Foto sedikit tetapi asli', 'Yang habis langsung ditandai'],
        ],
        [
          'Satu ketukan ke toko',
          'Alamat, jam, dan telepon mudah dijangkau',
          ['Terlihat sedang buka atau tutup', 'Satu ketukan untuk rute', 'Hari libur punya jam sendiri'],
        ],
        [
          'Pesan dulu',
          'Tanpa antre, ambil pada waktunya',
          ['Pilih waktu ambil', 'Setiap pesanan bernomor', 'Toko bisa berhenti menerima'],
        ],
      ],
    },
  },
  {
    words: /book(ing)?\b|appointment|salon|clinic|class|预约|预订|课程|美容|janji|jadwal|kelas/i,
    label: { zh: '预约服务', en: 'bookings', id: 'pemesanan jadwal' },
    cards: {
      zh: [
        ['先选时间', '只显示真正有空的时段', ['三步完成预约', '不用注册', '改期取消自己来']],
        ['先选人', '客人认准熟悉的老师或技师', ['每个人有自己的日历', '介绍短而具体', '可以再约同一位']],
        ['提醒到位', '少一次爽约就多一份收入', ['前一天提醒', '一键确认', '空出的时段自动放出']],
      ],
      en: [
        [
          'Time first',
          'Shows only what is really free',
          ['Booked in three steps', 'No account needed', 'Guests move or cancel by themselves'],
        ],
        [
          'Person first',
          'Guests come back for somebody they know',
          ['A calendar for each person', 'Short, concrete profiles', 'Book the same person again'],
        ],
        [
          'Good reminders',
          'Every kept appointment counts',
          ['A reminder the day before', 'Confirm in one tap', 'Freed times open again'],
        ],
      ],
      id: [
        [
          'Waktu dulu',
          'Hanya menampilkan yang benar-benar kosong',
          ['Selesai dalam tiga langkah', 'Tanpa akun', 'Tamu bisa ubah atau batal sendiri'],
        ],
        [
          'Orang dulu',
          'Tamu kembali untuk orang yang dikenal',
          ['Kalender untuk setiap orang', 'Profil singkat dan jelas', 'Pesan orang yang sama lagi'],
        ],
        [
          'Pengingat yang baik',
          'Setiap janji yang ditepati berarti',
          ['Pengingat sehari sebelumnya', 'Konfirmasi satu ketukan', 'Waktu kosong dibuka lagi'],
        ],
      ],
    },
  },
  {
    words: /shop|store|sell|商城|卖|电商|网店|toko|jual/i,
    label: { zh: '网上小店', en: 'small online shops', id: 'toko daring kecil' },
    cards: {
      zh: [
        ['少而精', '一页讲清每件东西', ['首页不超过十件', '尺寸和材料写清楚', '真实照片多角度']],
        ['直接下单', '从看到买不超过三步', ['不用注册就能买', '运费提前说明', '订单状态随时可查']],
        ['限量上新', '每次只卖一批', ['显示剩余数量', '售完可留邮箱', '下一批时间写明']],
      ],
      en: [
        [
          'Few things, well shown',
          'One page tells all about each',
          ['No more than ten on the first page', 'Sizes and materials stated', 'Real photos from all sides'],
        ],
        [
          'Straight to the order',
          'From seeing to buying in three steps',
          ['Buy without an account', 'Shipping told in advance', 'Order status at any time'],
        ],
        [
          'In small batches',
          'Each sale offers one batch',
          ['Shows how many are left', 'Leave an email when sold out', 'Says when the next one comes'],
        ],
      ],
      id: [
        [
          'Sedikit tetapi jelas',
          'Satu halaman menjelaskan setiap barang',
          [
            'Paling banyak sepuluh di halaman depan',
            'Ukuran dan bahan tertulis',
            'Foto asli dari semua sisi',
          ],
        ],
        [
          'Langsung pesan',
          'Dari melihat ke membeli dalam tiga langkah',
          ['Beli tanpa akun', 'Ongkos kirim disebut di awal', 'Status pesanan selalu terlihat'],
        ],
        [
          'Dalam jumlah kecil',
          'Setiap penjualan satu gelombang',
          ['Menampilkan sisa stok', 'Tinggalkan email bila habis', 'Tanggal berikutnya disebut'],
        ],
      ],
    },
  },
];

const anything: Pattern = {
  words: /(?:)/,
  label: { zh: '同类产品', en: 'similar products', id: 'produk serupa' },
  cards: {
    zh: [
      [
        '一件事做到最好',
        '打开就能做完最重要的那件事',
        ['首屏就是主要功能', '不用注册先试用', '其他都放到后面'],
      ],
      ['每天都用得上', '记录越简单，越容易坚持', ['一次记录不超过十秒', '进步看得见', '漏了一天也没关系']],
      ['适合分享', '结果值得发给别人看', ['一键生成图片或链接', '打开链接不用安装', '隐私由自己决定']],
    ],
    en: [
      [
        'One thing, done well',
        'The main task is done right after opening',
        ['Main feature on the first screen', 'Try it before any sign-up', 'Everything else comes later'],
      ],
      [
        'Part of every day',
        'What is quick to note is kept up',
        ['An entry takes ten seconds', 'Progress can be seen', 'A missed day is no drama'],
      ],
      [
        'Worth sharing',
        'The result is something to show',
        ['A picture or link in one tap', 'Opens without installing', 'You decide who sees it'],
      ],
    ],
    id: [
      [
        'Satu hal, dikerjakan baik',
        'Tugas utama selesai begitu dibuka',
        ['Fitur utama di layar pertama', 'Coba dulu tanpa daftar', 'Yang lain menyusul'],
      ],
      [
        'Bagian dari keseharian',
        'Yang cepat dicatat akan bertahan',
        ['Satu catatan sepuluh detik', 'Kemajuan terlihat', 'Terlewat sehari tidak apa-apa'],
      ],
      [
        'Layak dibagikan',
        'Hasilnya pantas diperlihatkan',
        ['Gambar atau tautan satu ketukan', 'Terbuka tanpa memasang', 'Kamu menentukan siapa yang melihat'],
      ],
    ],
  },
};

const texts = {
  sample: { zh: '示例，并非真实产品', en: 'sample, not a real product', id: 'contoh, bukan produk nyata' },
  idea: {
    zh: '先写一句想做什么',
    en: 'First say in a sentence what you want to make',
    id: 'Tulis dulu satu kalimat tentang yang ingin kamu buat',
  },
} satisfies Record<string, Said>;
