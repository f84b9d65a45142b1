export const SAMPLE_NOTES = {
  Trip: `# Weekend in Lisbon
Flights are booked. We land **Friday at 18:40** and take the *yellow* tram to the flat, ++not++ the bus. The ~~old~~ new keys are at the café, see [their page](https://example.com/keys).

## To pack
- [x] Passports and tickets
- [ ] Chargers, and the small adapter that nobody ever finds when it is needed
- [ ] Sun cream
  - [ ] For the children too

## Ideas
- Walk up to the castle before breakfast
- Eat ==custard tarts== at =={green}the corner shop==
  - With cinnamon
- See =={pink}the tiles== and =={blue}the river==

1. Museum of tiles
2. Lunch by the water
3. Ferry to the other side

> The best way to see a city is to get lost in it, with good shoes.
`,
  Table: `### Costs

| What | Who | Cost |
| --- | --- | ---: |
| Flights | Ada | 240 |
| Flat, **three** nights | Ben | 310 |
| Museum | | 24 |

\`\`\`js
const total = 240 + 310
console.log(total / 2)
\`\`\`

Ask for \`room 12\`. C++17 and C++20, x==1 and y==2, 2*4, 3*6.

---

Everything else is paid.
`,
  Scripts: `# 旅行のメモ
**重要：**明日まで。==予約==を確認する。
- [ ] 切符を買う

# רשימת קניות
- חלב ו**לחם**
- [ ] קפה 👩‍👧

# 준비물
오늘은 **여권**을 챙긴다. 🇵🇹

العنوان: شارع ٢٣، ==الطابق الثاني==
`,
  List: `- [ ] Milk
- [ ] Bread
- [ ] Coffee`,
  Empty: '',
}

export type SampleName = keyof typeof SAMPLE_NOTES
