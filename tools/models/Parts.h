#pragma once

#include "Part.h"

namespace ModelTool {

/// Makes one part of a recipe; its front looks toward +z.
using PartMaker = Shape (*)(const Part&);

/// None when recipes know no such part.
PartMaker TryFindPart(std::string_view name);

// Buildings.
Shape MakeWindow(const Part&);
Shape MakeDoor(const Part&);
Shape MakeRoof(const Part&);
Shape MakeHouse(const Part&);
Shape MakeBlock(const Part&);
Shape MakeShopFront(const Part&);
Shape MakeAwning(const Part&);

// Nature and people.
Shape MakeTree(const Part&);
Shape MakePine(const Part&);
Shape MakeBush(const Part&);
Shape MakeFlowers(const Part&);
Shape MakeCloud(const Part&);
Shape MakePerson(const Part&);

// Trains.
Shape MakeCoach(const Part&);
Shape MakeInterior(const Part&);

// The board and what lies on it.
Shape MakeGround(const Part&);
Shape MakePlanks(const Part&);
Shape MakeTrack(const Part&);
Shape MakeRoad(const Part&);
Shape MakePortal(const Part&);

/// A cross-section: "profile" with one "paint" for each of its lines; the last one goes on.
std::vector<Edge> ReadSection(const Part& part);

/// A bar from one point to another.
Shape MakeBar(const Kit& kit, Vector3 from, Vector3 to, float thickness, const Paint& paint);

}  // namespace ModelTool
